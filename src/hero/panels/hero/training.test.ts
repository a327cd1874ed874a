import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { GameLocalStorage } from '../../../core/GameLocalStorage';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { catchRequests, sent } from '../../../core/testing/sentRequests';
import type { World } from '../../../engine/testing/headless';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { WorldMapLogic } from '../../../worldmap/WorldMapLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import '../../register';
import { HeroInfoUI_Qualityid } from './HeroInfoUI_Qualityid';
import { HeroInfoUI_Training } from './HeroInfoUI_Training';
import { stagesWith } from './trainingStages';

const { API } = Proto;
const { RESOURCE_ID_SILVER: SILVER, RESOURCE_ID_FOOD: FOOD, RESOURCE_ID_GOLD: GOLD } = GameDataConfig;
const ITEM = 60101;
const OTHER = 60102;
const SEAL = 20505;
const SOUL = 70001;

let world: World;
const held: Record<number, number> = {};
const cities = new Map<number, { ordinaryStar: number[] }>();
const codes = () => sent.map(([code]) => code);
const recordOf = (id: Idx) => PanelManage.inst.getPanelById(id)!.panelData as unknown as Record<string, unknown>;
const base = (page: { m_comBase: unknown }) => page.m_comBase as UiComponent;
const click = (page: { m_comBase: unknown }, path: string) => childAt(base(page), path).dispatch('click');

function hero(fields: Partial<HeroDataClass> = {}): HeroDataClass {
  const made = Object.assign(
    new HeroDataClass(),
    {
      id: 1001,
      uid: 1,
      lv: 7,
      star: 1,
      rank: 1,
      job: 1,
      potential: 4,
      FSkLv: [1, 1, 1, 0],
      equ1Valid: 0,
      equ2Valid: 0,
      equ3Valid: 0,
      equ4Valid: 0,
    },
    fields,
  );
  return (HeroData.getHero()[made.id] = made);
}

beforeAll(async () => {
  await loadPanelCode();
  const items = [1, 1, 2, 2].map((count, i) => `3:${ITEM}:${count},3:${SILVER}:${500 * (i + 1)}`);
  const slots = ['atk_0_15', 'def_0_8', 'maxhp_0_400', 'crit_0_3'];
  const last = items.map((item) => item.replace(String(ITEM), String(OTHER)));
  world = startPanels({
    HeroTrain: table(
      'id item1 item2 item3 item4 lv1 lv2 lv3 lv4 prop1 prop2 prop3 prop4 lang1 lang2 lang3 lang4',
      [1001, ...items, 1, 3, 5, 7, ...slots, 103001, 103002, 103003, 103004],
      [1002, ...last, 9, 11, 13, 15, ...slots, 103001, 103002, 103003, 103004],
    ),
    HeroUpgrade: table(
      'id cost prop',
      [1, '3:10002:0', 'atk_100_20'],
      [2, '3:10002:8000', 'atk_100_40'],
      [3, '3:10002:9000', 'atk_0_60'],
    ),
    FBCityHero: table(
      'id rewards_show1 battleFood',
      [90400101, `3:${ITEM}:1`, 50],
      [90400102, `3:${ITEM}:1`, 50],
      [90400201, `3:${ITEM}:2`, 100],
      [90400301, `3:${ITEM}:1`, 10],
      [90400401, `3:${ITEM}:1`, 0],
      [90400402, '3:1:1', 1],
    ),
  });
  Object.assign(ManageBasis, { CharData, HeroData: HeroData.inst });
  Object.assign(ManageBasis.classes, {
    WorldMapData: { WCityDataS: cities, getCityIsClearance: (id: number) => cities.has(id) },
    VipData: { getVipAnyTimes: () => 2, getVipOpenFuncLv: () => 0, getNextVipLv: () => -1 },
  });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => held[Number(id)] ?? 0);
  vi.spyOn(CharData, 'silver', 'get').mockImplementation(() => held[SILVER]);
  vi.spyOn(CharData, 'gold', 'get').mockImplementation(() => held[GOLD]);
  vi.spyOn(CharData, 'armyFood', 'get').mockImplementation(() => held[FOOD]);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  catchRequests({ oneOpen: true });
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  sent.length = 0;
  cities.clear();
  for (const [city, stars] of [
    [1, [3, 3]],
    [2, [3]],
    [3, []],
  ] as const)
    cities.set(city, { ordinaryStar: [...stars] });
  Object.assign(held, { [ITEM]: 10, [OTHER]: 0, [SEAL]: 10, [SOUL]: 10, [SILVER]: 1e6, [GOLD]: 100, [FOOD]: 375 });
  HeroData.IsTrain = {};
  HeroData.isTraining = false;
  HeroData.oneKeyAdd = 0;
});

describe('the training page', () => {
  const shown = (fields?: Partial<HeroDataClass>) => {
    const page = new HeroInfoUI_Training();
    page.setData(hero(fields));
    return page;
  };
  const slots = (page: HeroInfoUI_Training) =>
    [1, 2, 3, 4].map((slot) => pageOf(childAt(base(page), `com_material${slot}`), 'Show'));

  it.each([
    [
      'trains when anything can be trained, and says what lacks then',
      {},
      { [ITEM]: 3 },
      API.ProtoHero_HeroOneKeyTrainReq,
      [2, 2, 1, 1],
    ],
    [
      'opens the item of the first slot that the hero reaches',
      { equ1Valid: 1 },
      { [ITEM]: 0 },
      Idx.HERO_DROP_ITEM,
      [3, 1, 1, 1],
    ],
    ['tells where silver comes from', {}, { [SILVER]: 400 }, Idx.COMMON_ITEM_ACCESSPOPUP, [1, 1, 1, 1]],
    ['says that the hero must rise first', { rank: 2 }, { [OTHER]: 9 }, Idx.COMMON_PROMPT_TEXT, [0, 0, 0, 0]],
    [
      'does not raise a rank that the player cannot pay',
      { equ1Valid: 1, equ2Valid: 1, equ3Valid: 1, equ4Valid: 1 },
      { [SILVER]: 7999 },
      Idx.COMMON_ITEM_ACCESSPOPUP,
      [3, 3, 3, 3],
    ],
    [
      'raises the rank once',
      { equ1Valid: 1, equ2Valid: 1, equ3Valid: 1, equ4Valid: 1 },
      {},
      API.ProtoHero_HeroUpRankReq,
      [3, 3, 3, 3],
    ],
    ['has nothing left to do at the top', { rank: 3 }, {}, 0, [3, 3, 3, 3]],
  ])('%s', (_what, fields, stock, effect, states) => {
    Object.assign(held, stock);
    const page = shown(fields);
    expect(slots(page)).toEqual(states);
    const asked = vi.spyOn(PanelManage.inst, 'getPanelUIParam');
    click(page, 'btn_UpRank');
    click(page, 'btn_UpRank');
    const opened = asked.mock.calls.map(([id]) => id);
    asked.mockRestore();
    expect([codes()[0] ?? opened[0] ?? 0, sent.length]).toEqual([effect, codes().length ? 1 : 0]);
  });

  it.each([
    ['those that the hero reaches', { lv: 5 }, {}, 3000],
    ['those that the badges and the silver last for', {}, { [ITEM]: 3, [SILVER]: 1200 }, 500],
    ['the first, where silver lacks for all', {}, { [SILVER]: 400 }, 500],
  ])('asks for the silver of %s', (_what, fields, stock, silver) => {
    Object.assign(held, stock);
    expect(childAt(base(shown(fields)), 'com_cost').text).toMatch(new RegExp(`/${silver}$`));
  });

  it('lights up what a reply has filled, one slot after the other', () => {
    const page = shown();
    HeroData.HeroOneKeyTrain(1, [1, 0, 1, 0]);
    page.setData(undefined, 1);
    world.advance(16);
    expect(slots(page)).toEqual([3, 2, 2, 2]);
    page.refreshItem();
    world.advance(310);
    expect(slots(page)).toEqual([3, 2, 3, 2]);

    HeroData.HeroOneKeyTrain(1, [1, 1, 1, 0]);
    page.setData(undefined, 1);
    page.onHide();
    page.setData();
    expect(slots(page)).toEqual([3, 3, 3, 2]);
  });

  it('adds up slots and ranks, now and after the next rank', () => {
    const attack = (page: HeroInfoUI_Training) =>
      ['text_prop', 'text_prop_after'].map((name) => rowOf(base(page), 'lst_prop', 0).findChild(name)!.text);
    expect(attack(shown())).toEqual(['0', '1%+35']);
    expect(attack(shown({ rank: 2, equ1Valid: 1 }))).toEqual(['1%+50', '2%+90']);
    const top = shown({ rank: 3 });
    expect([attack(top)[1], pageOf(base(top), 'Show')]).toEqual(['2%+90', 2]);
  });
});

it('a new rank tells what each of two heroes has gained, once his record has come', () => {
  const heroes = [1001, 1002].map((id) => hero({ id, uid: id, attributes: { atk: id } }));
  const contexts = heroes.map(({ uid, attributes }) => {
    HeroData.HeroPrePropstar = { ...attributes };
    HeroLogic.sendHeroUpRankReq(uid);
    return vi.mocked(Requests.send).mock.lastCall![2]!.context;
  });
  const gain = () => childAt(viewOf(Idx.HERO_HEROTRAINING_UPDATE), 'text_Ngongji1').text;
  for (const [i, { attributes }] of heroes.entries()) {
    Requests.answered = contexts[i];
    HeroLogic.recvHeroUpRankReq({ openSkill: 0, openSkillS: 0, upRankCount: 0 });
    world.advance(50);
    expect(gain()).toBe('');
    attributes.atk += 30;
    GameEventManager.event(GameEventType.HERO_UPDATA);
    world.advance(50);
    expect(gain()).toBe('+30');
  }
});

describe('the item of a slot', () => {
  const open = (lackIdx = 3) => {
    openPanel(Idx.HERO_DROP_ITEM, { heroData: hero(), lackIdx });
    world.advance(50);
    return viewOf(Idx.HERO_DROP_ITEM);
  };

  it('lists stages: swept ones by price, then those to fight, then closed cities', () => {
    expect(stagesWith(ITEM).map(({ id }) => id % 1000)).toEqual([201, 102, 101, 301, 401]);
  });

  it('sweeps until it is enough, as often as the food allows, and tells what came of it', () => {
    held[ITEM] = 0;
    const view = open();
    rowOf(view, 'lst_drop', 1).findChild('btn_go')!.dispatch('click');
    expect(sent).toEqual([
      [API.ProtoInstance_InstanceMopupInstReq, { instId: 90400102, num: 7, itemInfo: `${ITEM}:2` }],
    ]);
    held[ITEM] = 2;
    GameEventManager.event(GameEventType.BAG_UPDATE);
    Requests.answered = vi.mocked(Requests.send).mock.lastCall![2]!.context;
    WorldMapLogic.recvMopupInst({ dropStr: [`3:${ITEM}:1`, `3:${ITEM}:1`] } as never);
    expect(recordOf(Idx.COMMON_OBTAIN_SWAP)).toMatchObject({ type: 1, type2: 1, heroTrainIdx: 3, lackStr: 1500 });
  });

  it('asks before it sweeps for what is there already', () => {
    held[FOOD] = 500;
    rowOf(open(), 'lst_drop', 1).findChild('btn_go')!.dispatch('click');
    expect([isShown(Idx.COMMON_MESSAGEBOX), sent.length]).toEqual([true, 0]);
    (recordOf(Idx.COMMON_MESSAGEBOX).okHandler as { run(): void }).run();
    expect(sent[0][1]).toEqual({ instId: 90400102, num: 10, itemInfo: '' });
  });

  it('is bought only while it lacks and a purchase is left', () => {
    const canBuy = () => childAt(open(), 'Btn1').enabled;
    expect(canBuy()).toBe(false);
    held[ITEM] = 1;
    expect(canBuy()).toBe(true);
    HeroData.oneKeyAdd = 2;
    expect(canBuy()).toBe(false);
  });
});

describe('the quality page', () => {
  const shown = (fields: Partial<HeroDataClass>) => {
    const page = new HeroInfoUI_Qualityid();
    page.setData(hero(fields));
    return page;
  };

  it.each([
    ['waits for stars', { star: 5 }, {}, 0, 0],
    ['asks first', { star: 6 }, {}, 1, Idx.COMMON_MESSAGEBOX],
    ['leads to the first thing that lacks', { star: 6 }, { [SOUL]: 0, [SILVER]: 0 }, 1, Idx.COMMON_ITEM_ACCESSPOPUP],
    ['ends at the highest quality', { star: 10, potential: 6 }, {}, 2, 0],
  ])('%s', (_what, fields, stock, state, panel) => {
    Object.assign(held, stock);
    const page = shown(fields);
    expect(pageOf(base(page), 'c_max')).toBe(state);
    const asked = vi.spyOn(PanelManage.inst, 'getPanelUIParam');
    click(page, 'btn_blue');
    expect(asked.mock.calls[0]?.[0] ?? 0).toBe(panel);
    asked.mockRestore();
    if (panel === Idx.COMMON_ITEM_ACCESSPOPUP) expect(recordOf(panel).itemID).toBe(SOUL);
    expect(sent).toEqual([]);
  });

  it('remembers when each hero was seen', () => {
    const kept = vi.spyOn(GameLocalStorage, 'setItem');
    HeroData.m_mapQualityRedDot.clear();
    shown({});
    shown({ id: 1002 });
    expect(kept.mock.lastCall![1]).toMatch(/^1001:\d+,1002:\d+$/);
  });
});
