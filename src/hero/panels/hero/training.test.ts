/*
 * Checks the training of a hero from the slots of a rank to the stages that drop a missing item,
 * and the quality page beside it. Small tables stand in for the game's configuration, and
 * `itemCounts` is the player's whole stock: items, silver, gold and food are all read from it.
 * Tests change that stock or the hero first, then build a page or open a panel, click, and look at
 * `sent` for requests or at the panel that was asked for. Because the stock, the cities and the
 * training state in `HeroData` are shared, they are set back before each test. Panels and replies
 * that need time move on only when a test advances `world`.
 */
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
import { HeroId, ItemId } from '../../../core/testing/ids';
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

const { LEANDROS, ALDRIC } = HeroId;
const { API } = Proto;
const { RESOURCE_ID_SILVER: SILVER, RESOURCE_ID_FOOD: FOOD, RESOURCE_ID_GOLD: GOLD } = GameDataConfig;
const ITEM = 60101;
const OTHER = 60102;
const SEAL = 20505;
const SOUL = 70001;

let world: World;
const itemCounts: Record<number, number> = {};
const cities = new Map<number, { ordinaryStar: number[] }>();
/**
 * Request codes alone, for tests in which the body does not matter.
 */
const codes = () => sent.map(([code]) => code);
const recordOf = (id: Idx) => PanelManage.inst.getPanelById(id)!.panelData as Record<string, unknown>;
const base = (page: { m_comBase: unknown }) => page.m_comBase as UiComponent;
const click = (page: { m_comBase: unknown }, path: string) => childAt(base(page), path).dispatch('click');

function hero(fields: Partial<HeroDataClass> = {}): HeroDataClass {
  // `fields` wins over the defaults. At level 7, the hero reaches all four slots of rank 1 (levels
  // 1, 3, 5 and 7) and none of rank 2, which starts at 9.
  const made = Object.assign(
    new HeroDataClass(),
    {
      id: LEANDROS,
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
  // Registers the hero under his id, replacing an earlier one, because replies and panels look for
  // heroes in `HeroData`.
  return (HeroData.getHero()[made.id] = made);
}

beforeAll(async () => {
  await loadPanelCode();
  // Slots 1 to 4 cost 1, 1, 2 and 2 items, and 500, 1000, 1500 and 2000 silver.
  const items = [1, 1, 2, 2].map((count, i) => `3:${ITEM}:${count},3:${SILVER}:${500 * (i + 1)}`);
  const slots = ['atk_0_15', 'def_0_8', 'maxhp_0_400', 'crit_0_3'];
  // The second row asks for the same numbers of another item, so a test can tell which rank a page
  // has read.
  const last = items.map((item) => item.replace(String(ITEM), String(OTHER)));
  // A training row has the id 1000 * job + rank. For job 1, the rows of ranks 1 and 2 are
  // therefore 1001 and 1002, which are also the ids of the two heroes. In `HeroUpgrade`, `cost` is
  // the price of reaching a rank, and `prop` the bonus for leaving it: going from rank 1 to 2
  // costs 8000 and gives `atk_100_20`. The last row of `FBCityHero` drops something else, so it
  // must not turn up among the stages for `ITEM`.
  world = startPanels({
    HeroTrain: table(
      'id item1 item2 item3 item4 lv1 lv2 lv3 lv4 prop1 prop2 prop3 prop4 lang1 lang2 lang3 lang4',
      [LEANDROS, ...items, 1, 3, 5, 7, ...slots, 103001, 103002, 103003, 103004],
      [ALDRIC, ...last, 9, 11, 13, 15, ...slots, 103001, 103002, 103003, 103004],
    ),
    HeroUpgrade: table(
      'id cost prop',
      [1, `3:${ItemId.SILVER}:0`, 'atk_100_20'],
      [2, `3:${ItemId.SILVER}:8000`, 'atk_100_40'],
      [3, `3:${ItemId.SILVER}:9000`, 'atk_0_60'],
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
  // City 4 never enters `cities`, so its stages count as closed. The 2 is the number of purchases
  // allowed.
  Object.assign(ManageBasis.classes, {
    WorldMapData: { WCityDataS: cities, getCityIsClearance: (id: number) => cities.has(id) },
    VipData: { getVipAnyTimes: () => 2, getVipOpenFuncLv: () => 0, getNextVipLv: () => -1 },
  });
  // The mocks look up the stock at each call, so a test can change it at any moment without
  // installing them again.
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[Number(id)] ?? 0);
  vi.spyOn(CharData, 'silver', 'get').mockImplementation(() => itemCounts[SILVER]);
  vi.spyOn(CharData, 'gold', 'get').mockImplementation(() => itemCounts[GOLD]);
  vi.spyOn(CharData, 'armyFood', 'get').mockImplementation(() => itemCounts[FOOD]);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  catchRequests({ oneOpen: true });
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  sent.length = 0;
  cities.clear();
  // City 1 has three stars on two stages, city 2 on one. City 3 is open but has no stars yet, so
  // its stage must be fought.
  for (const [city, stars] of [
    [1, [3, 3]],
    [2, [3]],
    [3, []],
  ] as const)
    cities.set(city, { ordinaryStar: [...stars] });
  // 375 food pays for seven sweeps at 50 each, with 25 left over.
  Object.assign(itemCounts, {
    [ITEM]: 10,
    [OTHER]: 0,
    [SEAL]: 10,
    [SOUL]: 10,
    [SILVER]: 1e6,
    [GOLD]: 100,
    [FOOD]: 375,
  });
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
  // State of each slot as displayed: 0 the hero's level is too low, 1 something is missing, 2 can
  // be filled, 3 filled.
  const slots = (page: HeroInfoUI_Training) =>
    [1, 2, 3, 4].map((slot) => pageOf(childAt(base(page), `com_material${slot}`), 'Show'));

  // With three items in the first case, slots 1 and 2 take one each. The one that is left does not
  // suffice for slot 3 or 4, which need two, hence [2, 2, 1, 1]. In the case with rank 2, nine of
  // the other item are in stock, so only the level is in the way. 7999 silver is one less than
  // rank 2 costs.
  it.each([
    [
      'trains if any slot can be filled, and marks the slots for which items would then be missing',
      {},
      { [ITEM]: 3 },
      API.ProtoHero_HeroOneKeyTrainReq,
      [2, 2, 1, 1],
    ],
    [
      'opens the missing item of the first slot that the hero can fill',
      { equ1Valid: 1 },
      { [ITEM]: 0 },
      Idx.HERO_DROP_ITEM,
      [3, 1, 1, 1],
    ],
    ['shows where to get silver', {}, { [SILVER]: 400 }, Idx.COMMON_ITEM_ACCESSPOPUP, [1, 1, 1, 1]],
    ['says that the hero needs a higher level', { rank: 2 }, { [OTHER]: 9 }, Idx.COMMON_PROMPT_TEXT, [0, 0, 0, 0]],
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
    ['does nothing at the highest rank', { rank: 3 }, {}, 0, [3, 3, 3, 3]],
  ])('%s', (_what, fields, stock, effect, states) => {
    Object.assign(itemCounts, stock);
    const page = shown(fields);
    expect(slots(page)).toEqual(states);
    // Spies on the lookup that precedes the opening of a panel, so the test learns which panel was
    // wanted without waiting for it.
    const asked = vi.spyOn(PanelManage.inst, 'getPanelUIParam');
    click(page, 'btn_UpRank');
    // The second click comes before any reply and must not send the request again.
    click(page, 'btn_UpRank');
    const opened = asked.mock.calls.map(([id]) => id);
    asked.mockRestore();
    // A request counts first, then a panel; 0 means that neither happened.
    expect([codes()[0] ?? opened[0] ?? 0, sent.length]).toEqual([effect, codes().length ? 1 : 0]);
  });

  // At level 5, slots 1 to 3 are open: 500 + 1000 + 1500 = 3000. With 1200 silver, slot 1 leaves
  // 700, too little for the 1000 of slot 2 or for any later slot, so the price is 500. With 400,
  // no slot is payable, and the page names the price of the first.
  it.each([
    ['all slots that the hero can fill', { lv: 5 }, {}, 3000],
    ['the slots for which items and silver are enough', {}, { [ITEM]: 3, [SILVER]: 1200 }, 500],
    ['the first slot, if the silver is not enough for any', {}, { [SILVER]: 400 }, 500],
  ])('shows the silver for %s', (_what, fields, stock, silver) => {
    Object.assign(itemCounts, stock);
    expect(childAt(base(shown(fields)), 'com_cost').text).toMatch(new RegExp(`/${silver}$`));
  });

  it('lights up the slots that a reply has filled one after the other', () => {
    const page = shown();
    // The data already has slots 1 and 3 filled, but the page lights them up in turn: slot 1 at
    // once, slot 3 still shows 2 after 16 ms.
    HeroData.HeroOneKeyTrain(1, [1, 0, 1, 0]);
    page.setData(undefined, 1);
    world.advance(16);
    expect(slots(page)).toEqual([3, 2, 2, 2]);
    // A refresh in the middle must neither light slot 3 early nor stop it from lighting up later.
    page.refreshItem();
    world.advance(310);
    expect(slots(page)).toEqual([3, 2, 3, 2]);

    HeroData.HeroOneKeyTrain(1, [1, 1, 1, 0]);
    page.setData(undefined, 1);
    // Hiding the page ends the sequence, so on the next display all filled slots are lit without
    // any waiting.
    page.onHide();
    page.setData();
    expect(slots(page)).toEqual([3, 3, 3, 2]);
  });

  it('shows the sum of all slots and ranks, now and after the next rank', () => {
    const attack = (page: HeroInfoUI_Training) =>
      ['text_prop', 'text_prop_after'].map((name) => rowOf(base(page), 'lst_prop', 0).findChild(name)!.text);
    // Rank 1 gives 15 from its first slot and 20 from its bonus, so 35, plus a share of 100
    // ten-thousandths, which is 1%.
    expect(attack(shown())).toEqual(['0', '1%+35']);
    // Now: 35 from rank 1 and 15 from the filled slot make 50. After rank 2: 35 + 15 + 40 = 90,
    // and the shares add up to 2%.
    expect(attack(shown({ rank: 2, equ1Valid: 1 }))).toEqual(['1%+50', '2%+90']);
    // The highest rank adds neither slots nor a bonus, so the 60 in its row does not appear in the
    // sum.
    const top = shown({ rank: 3 });
    expect([attack(top)[1], pageOf(base(top), 'Show')]).toEqual(['2%+90', 2]);
  });
});

it('shows the gains of a new rank as soon as the new data of that hero has arrived', () => {
  // The attack values differ by one, 1001 and 1002. If the first hero were compared with the old
  // values of the second, his gain would read +29.
  const heroes = [LEANDROS, ALDRIC].map((id) => hero({ id, uid: id, attributes: { atk: id } }));
  const contexts = heroes.map(({ uid, attributes }) => {
    // A copy, because the test raises `attributes` later. The second pass overwrites it before the
    // first reply arrives, so each request must keep its own values.
    HeroData.HeroPrePropstar = { ...attributes };
    HeroLogic.sendHeroUpRankReq(uid);
    return vi.mocked(Requests.send).mock.lastCall![2]!.context;
  });
  const gain = () => childAt(viewOf(Idx.HERO_HEROTRAINING_UPDATE), 'text_Ngongji1').text;
  for (const [i, { attributes }] of heroes.entries()) {
    // Tells the reply which request it belongs to; it has to be set before the handler runs.
    Requests.answered = contexts[i];
    HeroLogic.recvHeroUpRankReq({ openSkill: 0, openSkillS: 0, upRankCount: 0 });
    world.advance(50);
    // The reply comes before the new attributes, so there is no gain to show yet.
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

  it('lists stages that can be swept by price, then stages to fight, then closed cities', () => {
    // Stage 201 costs 100 food for two items, so 50 each, like 101 and 102, and comes first in
    // this tie. Stage 301 costs only 10 but has not been won, so it follows the stages that can be
    // swept.
    expect(stagesWith(ITEM).map(({ id }) => id % 1000)).toEqual([201, 102, 101, 301, 401]);
  });

  it('sweeps until there are enough items, as often as the food allows, and shows the result', () => {
    itemCounts[ITEM] = 0;
    const view = open();
    // Row 1 is the second stage in that order, 102.
    rowOf(view, 'lst_drop', 1).findChild('btn_go')!.dispatch('click');
    // `num` is what the food allows, 375 / 50 rounded down. `itemInfo` names the item and the two
    // pieces that slot 3 needs.
    expect(sent).toEqual([
      [API.ProtoInstance_InstanceMopupInstReq, { instId: 90400102, num: 7, itemInfo: `${ITEM}:2` }],
    ]);
    // The bag is updated before the reply is handled, so the result already sees slot 3 supplied.
    // 1500 is the silver for that slot.
    itemCounts[ITEM] = 2;
    GameEventManager.event(GameEventType.BAG_UPDATE);
    Requests.answered = vi.mocked(Requests.send).mock.lastCall![2]!.context;
    WorldMapLogic.recvMopupInst({ dropStr: [`3:${ITEM}:1`, `3:${ITEM}:1`] });
    expect(recordOf(Idx.COMMON_OBTAIN_SWAP)).toMatchObject({ type: 1, type2: 1, heroTrainIdx: 3, lackStr: 1500 });
  });

  it('asks before it sweeps for items that the player has already', () => {
    // Ten items are in stock and slot 3 needs two, so nothing is missing. 500 food allows ten
    // sweeps.
    itemCounts[FOOD] = 500;
    rowOf(open(), 'lst_drop', 1).findChild('btn_go')!.dispatch('click');
    expect([isShown(Idx.COMMON_MESSAGEBOX), sent.length]).toEqual([true, 0]);
    (recordOf(Idx.COMMON_MESSAGEBOX).okHandler as { run(): void }).run();
    // `itemInfo` is empty here because there is no missing number to sweep for.
    expect(sent[0][1]).toEqual({ instId: 90400102, num: 10, itemInfo: '' });
  });

  it('can be bought only while it is missing and purchases are left', () => {
    // Opens the panel anew each time, so the button reflects the stock and the purchases of that
    // moment.
    const canBuy = () => childAt(open(), 'Btn1').enabled;
    expect(canBuy()).toBe(false);
    itemCounts[ITEM] = 1;
    expect(canBuy()).toBe(true);
    // As many purchases as are allowed, so the button is off although an item is still missing.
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

  // Five stars are too few for potential 4, and six are enough. The states of `c_max` are 0 for
  // too few stars, 1 for ready and 2 for the highest quality.
  it.each([
    ['needs more stars', { star: 5 }, {}, 0, 0],
    ['asks for confirmation', { star: 6 }, {}, 1, Idx.COMMON_MESSAGEBOX],
    [
      'shows where to get the first missing item',
      { star: 6 },
      { [SOUL]: 0, [SILVER]: 0 },
      1,
      Idx.COMMON_ITEM_ACCESSPOPUP,
    ],
    ['ends at the highest quality', { star: 10, potential: 6 }, {}, 2, 0],
  ])('%s', (_what, fields, stock, state, panel) => {
    Object.assign(itemCounts, stock);
    const page = shown(fields);
    expect(pageOf(base(page), 'c_max')).toBe(state);
    const asked = vi.spyOn(PanelManage.inst, 'getPanelUIParam');
    click(page, 'btn_blue');
    expect(asked.mock.calls[0]?.[0] ?? 0).toBe(panel);
    asked.mockRestore();
    // Silver is missing too, but the item is named first.
    if (panel === Idx.COMMON_ITEM_ACCESSPOPUP) expect(recordOf(panel).itemID).toBe(SOUL);
    // Even when everything is in stock, the click only opens the confirmation; no request leaves
    // before the player agrees.
    expect(sent).toEqual([]);
  });

  it('saves when the player last saw the page of each hero', () => {
    const kept = vi.spyOn(GameLocalStorage, 'setItem');
    // Earlier tests have shown this page too, and their entries would otherwise be saved along
    // with the two expected here.
    HeroData.m_mapQualityRedDot.clear();
    shown({});
    shown({ id: ALDRIC });
    // The second save holds both heroes, so showing one hero's page does not erase the entry of
    // another.
    expect(kept.mock.lastCall![1]).toMatch(/^1001:\d+,1002:\d+$/);
  });
});
