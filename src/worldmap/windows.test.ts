import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { Requests } from '../core/Requests';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import { UiPackage } from '../engine/ui/UiPackage';
import { TemplateReader } from '../core/TemplateReader';
import { ItemId } from '../core/testing/ids';
import { LegionData } from '../legion/LegionData';
import { Proto } from '../proto/Proto';
import '../pve/register';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import './register';
import { CityCellData } from './CityCellData';
import { CityData } from './CityData';
import { CityState, WarType } from './cityRules';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WMapScene } from './WMapScene';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic } from './WorldMapLogic';
import '../player/testing/player';

const { API } = Proto;
const SOUL = 70007;
const VISIT = 10028;
const NOW = 1_700_000_000;

let world: World;
const bag: Record<number, number> = {};
const signs: Record<string, string> = {};
let allowance = 5;

const stars = (city: number, count = 3) => WorldMapData.getCityFBTM(city).map(() => count);
const city = (cityId: number, commStar: number[], more = {}) =>
  [
    cityId,
    {
      cityId,
      commStar,
      ordinaryStar: [],
      passValid: commStar.length >= stars(cityId).length,
      passHeroValid: false,
      baifangTimes: 0,
      freeTimes: 0,
      passtime: 1,
      stepReward: false,
      starRewards: '0,0,0',
      ...more,
    },
  ] as const;
const receive = (...infos: ReturnType<typeof city>[]) =>
  WorldMapData.initData({ instInfoMap: Object.fromEntries(infos), instlose: 0 } as never);

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels(
    {},
    {
      comRwdSignMap: signs,
      getResValue: (id: number) => bag[id] ?? 0,
      TotalPower: 80_000,
      armyFood: 1250,
      getHeadId: 1001,
      getCurServerTime: () => NOW,
    },
  );
  Object.assign(ManageBasis.classes, {
    BagData: { inst: { getItemNum: (id: number) => bag[id] ?? 0 } },
    VipData: { getVipAnyTimes: () => allowance },
    DynastyLogic: { getDynastyTruceState: () => 1 },
    WorldMapData,
    HeroData: {
      getCombatNeedFood: () => 220,
      getHeroLocaStates: () => 3,
      getHeroSoulNeedNum: () => 40,
      getHeroById: () => null,
      getNeedSoulNum: () => 40,
      isOpenTalent: () => true,
    },
  });
  catchRequests();
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  for (const store of [bag, signs] as Record<string, unknown>[])
    for (const key of Object.keys(store)) delete store[key];
  sent.length = 0;
  allowance = 5;
  WorldMapData.clearData();
});

describe('hero stages and visits', () => {
  const open = (more = {}, record = {}) => {
    receive(city(1, stars(1), { ordinaryStar: [3, 3, 3], freeTimes: 2, ...more }), city(2, stars(2)));
    openPanel(Idx.MAP_HEROFIGHTING, { cityId: 1, ...record });
    world.advance(50);
    return PanelManage.inst.getPanelById(Idx.MAP_HEROFIGHTING)!;
  };

  it.each([
    ['uses free visits first, and never mixes them with paid ones', { freeTimes: 0 }, 40, 5, 10, 2],
    ['makes as many as the tokens pay for', {}, 4, 7, 10, 4],
    ['makes as many as are left today', { baifangTimes: 4 }, 40, 7, 10, 3],
    ['makes one', {}, 40, 5, 1, 1],
  ])('visits: %s', (_, more, tokens, allowed, asked, expected) => {
    bag[VISIT] = tokens;
    allowance = allowed;
    open(more).visits.selectBaiFan(asked);
    expect(sent).toEqual([[API.ProtoInstance_InstanceVisitReq, { cityId: 1, visitnum: expected }]]);
  });

  it.each([
    ['without tokens: shows where to get them', 0, Idx.COMMON_ITEM_ACCESSPOPUP],
    ['without any left today: shows a prompt', 9, Idx.COMMON_PROMPT_TEXT],
  ])('visits %s', (_, tokens, panel) => {
    bag[VISIT] = tokens;
    allowance = 100;
    open({ baifangTimes: tokens ? 100 : 0 }).visits.selectBaiFan(1);
    expect(sent).toEqual([]);
    expect(isShown(panel)).toBe(true);
  });

  it('shows the free visits of a new day in the open window', () => {
    open();
    const page = () => pageOf(viewOf(Idx.MAP_HEROFIGHTING), 'Show');
    const before = page();
    const fresh = city(1, stars(1), { ordinaryStar: [3, 3, 3] });
    WorldMapLogic.recvGetInstInfo({ instInfoMap: Object.fromEntries([fresh]), instlose: 0 } as never);
    expect([before, page()]).toEqual([0, 2]);
  });

  it('opens hero stages one after the other, and visits after the last one', () => {
    open({ ordinaryStar: [3] });
    const view = viewOf(Idx.MAP_HEROFIGHTING);
    const cards = [0, 1, 2].map((index) => rowOf(viewOf(Idx.MAP_HEROFIGHTING), 'List', index));
    expect(cards.map((card) => [pageOf(card, 'c_Show'), childAt(card, 'btn_ltx').enabled])).toEqual([
      [1, true],
      [0, true],
      [0, false],
    ]);
    expect([pageOf(view, 'Show'), childAt(view, 'btn_left').visible, childAt(view, 'btn_right').visible]).toEqual([
      1,
      true,
      false,
    ]);
  });

  it('a hero cannot be fought before his city is cleared', () => {
    open({ ordinaryStar: [], passValid: false });
    const shows = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
    const fight = childAt(rowOf(viewOf(Idx.MAP_HEROFIGHTING), 'List', 0), 'btn_ltx');
    expect([fight.grayed, fight.touchable]).toEqual([true, true]);
    fight.dispatch('click');
    const [[panel, record]] = shows.mock.calls;
    shows.mockRestore();
    expect([panel, record]).toMatchObject([Idx.COMMON_PROMPT_TEXT, { des: 'Clear Millbrook first.' }]);
  });

  it('the window of a hero does not open for a city without a won stage', () => {
    open();
    const shows = vi.spyOn(PanelManage.inst, 'showPanel');
    openPanel(Idx.MAP_HEROFIGHTING, { cityId: 3 });
    const records = shows.mock.calls.map(([, record]) => record);
    shows.mockRestore();
    expect([isShown(Idx.MAP_HEROFIGHTING), records.at(-1)]).toMatchObject([false, { des: 'Clear River Fort first.' }]);
  });

  it('a defeat at the last stage does not open the visits', () => {
    open({ ordinaryStar: [3, 3] });
    const progress = WorldMapData.WCityDataS.get(1)!;
    WorldMapData.setMapHeroFighting(90400103, 0);
    GameEventManager.event(GameEventType.WPRLDMAP_HERO_FIGHTING, [{ instId: 90400103, star: 0 } as never]);
    expect([progress.passHeroValid, pageOf(viewOf(Idx.MAP_HEROFIGHTING), 'Show')]).toEqual([false, 1]);
  });

  it('a link to a won stage opens its sweeps', () => {
    open({}, { fbid: 90400102, itemId: SOUL, itemNum: 30 });
    expect(isShown(Idx.MAP_CITYSWEEPING)).toBe(true);
  });
});

describe('sweeps', () => {
  it.each([
    [
      'until the player has enough of an item',
      { neddItemID: SOUL, neddItemNum: 30 },
      12,
      10,
      { num: 2, itemInfo: `${SOUL}:18` },
    ],
    [
      'the full number if he has enough already',
      { neddItemID: SOUL, neddItemNum: 10 },
      12,
      10,
      { num: 10, itemInfo: '' },
    ],
    [
      'the full number for an item that the stage does not bring',
      { neddItemID: 7000, neddItemNum: 10 },
      0,
      10,
      { num: 10, itemInfo: '' },
    ],
    [
      'until enough of an item that only sweeps bring',
      { neddItemID: 60101, neddItemNum: 10 },
      0,
      10,
      { num: 2, itemInfo: '60101:10' },
    ],
    ['only one', { neddItemID: SOUL, neddItemNum: 30 }, 12, 1, { num: 1, itemInfo: '' }],
  ])('sweeps %s', (_, record, owned, count, request) => {
    bag[SOUL] = owned;
    openPanel(Idx.MAP_CITYSWEEPING, { fbid: 90400101, ...record });
    PanelManage.inst.getPanelById(Idx.MAP_CITYSWEEPING)!.CitySweeping(count);
    expect(sent).toEqual([[API.ProtoInstance_InstanceMopupInstReq, { instId: 90400101, ...request }]]);
  });

  it('the hidden window is shown again if a sweep fails', () => {
    openPanel(Idx.MAP_CITYSWEEPING, { fbid: 90400101 });
    const window = PanelManage.inst.getPanelById(Idx.MAP_CITYSWEEPING)!;
    for (const fail of [
      () => {
        Object.assign(ManageBasis.CharData, { armyFood: 0 });
        window.CitySweeping(10);
      },
      () => GameEventManager.event(GameEventType.REQUEST_FAILED, [API.ProtoInstance_InstanceMopupInstReq, 3, null]),
    ]) {
      window.visible = false;
      fail();
      expect(window.visible).toBe(true);
    }
    Object.assign(ManageBasis.CharData, { armyFood: 1250 });
  });

  it.each(['open', 'closed'])('opens the list of rewards, with the window %s before the reply', (state) => {
    openPanel(Idx.MAP_CITYSWEEPING, { fbid: 90400101 });
    PanelManage.inst.getPanelById(Idx.MAP_CITYSWEEPING)!.CitySweeping(10);
    if (state === 'closed') PanelManage.inst.hidePanel(Idx.MAP_CITYSWEEPING);
    Requests.answered = vi.mocked(Requests.send).mock.lastCall![2]!.context;
    WorldMapLogic.recvMopupInst({ dropStr: [`3:${ItemId.SILVER}:8`, `3:${ItemId.SILVER}:8`] });
    expect([
      isShown(Idx.MAP_CITYSWEEPING),
      PanelManage.inst.getPanelById(Idx.COMMON_OBTAIN_SWAP)?.panelData.type,
    ]).toEqual([false, 2]);
  });
});

it('the stages of a city keep their scroll position when the player gets a new hero', () => {
  receive(city(1, stars(1)), city(2, stars(2)), city(3, [3]));
  openPanel(Idx.MAP_CITYHEROUI, { CityID: 3 });
  world.advance(50);
  const pane = childAt<UiList>(viewOf(Idx.MAP_CITYHEROUI), 'List').scrollPane!;
  pane.posX = pane.maxX;
  GameEventManager.event(GameEventType.HERO_UPDATA);
  world.advance(50);
  expect([pane.maxX > 0, pane.posX]).toEqual([true, pane.maxX]);
  PanelManage.inst.hidePanel(Idx.MAP_CITYHEROUI);
});

describe('rewards of the campaign', () => {
  const open = () => {
    ManageBasis.PanelManage.showPanel(Idx.MAP_CITY_STEP_REWARDS);
    world.advance(50);
    return PanelManage.inst.getPanelById(Idx.MAP_CITY_STEP_REWARDS)!;
  };

  it('a row claims the star boxes first, and then opens the city', () => {
    receive(city(1, stars(1), { starRewards: '1,1,1' }), city(2, [3, 3, 2], { starRewards: '1,0,0' }));
    const window = open();
    const second = rowOf(viewOf(Idx.MAP_CITY_STEP_REWARDS), 'lst_star', 1);
    expect(
      [0, 1, 2].map((index) => pageOf(rowOf(viewOf(Idx.MAP_CITY_STEP_REWARDS), 'lst_star', index), 'c_city')),
    ).toEqual([1, 0, 3]);
    expect(childAt(second, 'text_title').text).toContain('8');
    window.RewardsAndJump(2);
    expect(sent[0]).toEqual([API.ProtoInstance_InstanceGetStarRewardReq, { cityId: 2, pos: -1 }]);
    WorldMapData.WCityDataS.get(2)!.markClaimed(1);
    window.UpData();
    expect([pageOf(second, 'c_city'), childAt(second, 'text_title').text.includes('12')]).toEqual([2, true]);
    // The window stays open if the city cannot be opened.
    window.RewardsAndJump(3);
    expect(isShown(Idx.MAP_CITY_STEP_REWARDS)).toBe(true);
  });

  it('shows how many cities are left to the next milestone', () => {
    receive(city(1, stars(1)));
    open();
    const view = viewOf(Idx.MAP_CITY_STEP_REWARDS);
    expect([pageOf(view, 'c_cityreward'), childAt(view, 'text_city').text]).toEqual([0, 'Cities to clear: 2']);
    childAt(view, 'btn_rewards').event('click');
    expect(sent).toEqual([]);
  });

  it('the button for the cities’ bonus is grey until a city pays one', () => {
    open();
    const button = childAt(viewOf(Idx.MAP_CITY_STEP_REWARDS), 'btn_get');
    const before = button.grayed;
    receive(...[1, 2, 3].map((id) => city(id, stars(id))));
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
    expect([before, button.grayed]).toEqual([true, false]);
  });

  it.each([
    [undefined, '700', 1],
    [10_000, '1400', 1],
    [100_000, '5600', 1],
    [60, '700', 2],
  ])('a bonus that was last collected %s seconds ago pays %s', (age, amount, state) => {
    receive(city(1, stars(1)), city(2, stars(2)));
    if (age) signs.cityPass_2 = String(NOW - age);
    ManageBasis.PanelManage.showPanel(Idx.MAP_CITY_BONUS);
    // The window opens at the first city with an open bonus, so scroll back to the first row.
    childAt<UiList>(viewOf(Idx.MAP_CITY_BONUS), 'list_item').scrollToView(0);
    world.advance(50);
    const first = rowOf(viewOf(Idx.MAP_CITY_BONUS), 'list_item', 0);
    const slot = childAt<UiList>(first, 'lst_win').rowAt(0);
    expect([childAt(slot, 'text_num').text, pageOf(first, 'c_type')]).toEqual([amount, state]);
  });
});

it.each([
  ['the next city', 1007, 1],
  ['the third city', 1009, 3],
])('shows how many cities are left to the souls of a hero: %s', (_, heroID, left) => {
  openPanel(Idx.MAP_HEROFRAGMENT_DROP, { heroID });
  const row = rowOf(viewOf(Idx.MAP_HEROFRAGMENT_DROP), 'lst_item', 0);
  expect(childAt(row, 'text_tips').text).toBe(`Cities to clear: ${left}`);
});

it.each([
  [3, 'btn_hero'],
  [2, 'btn_chapter'],
])('the menu of a city with %i stars in each stage offers %s', (count, button) => {
  receive(city(1, stars(1, count)));
  openPanel(Idx.MAP_CITYOPERATIONG, { cityID: 1 });
  const ring = viewOf(Idx.MAP_CITYOPERATIONG);
  expect(['btn_hero', 'btn_chapter'].filter((name) => childAt(ring, name).visible)).toEqual([button]);
});

it.each([
  ['declares war on a city that the legion can hold', 'btn_DeclareWar', true, API.ProtoFaction_FactionDeclareWarReq],
  [
    'declares war on one city too many, with a single warning',
    'btn_DeclareWar',
    false,
    API.ProtoFaction_FactionDeclareWarReq,
  ],
  ['gives up the city', 'btn_giveup', true, API.ProtoFaction_FactionGiveUpCityReq],
])('asks once before it %s', (_, button, hasRoom, request) => {
  const row = TemplateReader.getTemplateArray(TemplateReader.CITY).find(({ cityType }) => cityType === 3)!;
  const cell = Object.assign(new CityCellData(), { m_nCityID: row.id, m_temCity: row });
  CityData.inst.m_mapCity.set(row.id, cell);
  Object.assign(LegionData.inst, { m_nID: 7, m_nDeclareWarNumber: 1 });
  const spies = [
    vi.spyOn(LegionData.inst, 'factionJudge').mockReturnValue(true),
    vi.spyOn(CityData.inst, 'isDominate').mockReturnValue(hasRoom),
    vi.spyOn(CityData.inst, 'isCityRoute').mockReturnValue(true),
  ];
  openPanel(Idx.MAP_CIEWCITYPOPUP, { cityId: row.id });
  childAt(viewOf(Idx.MAP_CIEWCITYPOPUP), button).event('click');
  expect(sent).toEqual([]);
  PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)?.panelData.okHandler.run();
  expect(sent.map(([code]) => code)).toEqual([request]);
  for (const spy of spies) spy.mockRestore();
});

it.each([
  ['says that no road leads to a small city', 1, Idx.COMMON_MESSAGEBOX],
  ['says that war must be declared on a large city first', 3, Idx.COMMON_PROMPT_TEXT],
])('before armies leave the barracks the window %s', (_, grade, panel) => {
  const row = TemplateReader.getTemplateArray(TemplateReader.CITY).find(({ cityType }) => cityType === grade)!;
  const cell = Object.assign(new CityCellData(), { m_nCityID: row.id, m_temCity: row });
  CityData.inst.m_mapCity.set(row.id, cell);
  Object.assign(LegionData.inst, { m_nID: 7, m_aryLegionBarracksArmy: [{ m_nPlayerUID: 1 }] });
  const spies = [
    vi.spyOn(LegionData.inst, 'factionJudge').mockReturnValue(true),
    vi.spyOn(CityData.inst, 'isDominate').mockReturnValue(true),
    vi.spyOn(CityData.inst, 'isCityRoute').mockReturnValue(false),
  ];
  openPanel(Idx.MAP_CIEWCITYPOPUP, { cityId: row.id });
  const shows = vi.spyOn(PanelManage.inst, 'showPanel');
  childAt(viewOf(Idx.MAP_CIEWCITYPOPUP), 'btn_Redeploy').event('click');
  expect(shows.mock.calls.map(([id]) => id)).toEqual([panel]);
  for (const spy of [...spies, shows]) spy.mockRestore();
  LegionData.inst.m_aryLegionBarracksArmy = [];
});

it.each([
  ['marches to a city of another legion', 7, CityState.PEACE, false],
  ['attacks a city of another legion', 7, CityState.FOUGHT_FOR, true],
  ['attacks a city, and the player has no legion', 0, CityState.FOUGHT_FOR, true],
])('whether the legion can be called when an NPC army %s', (_, legion, m_nState, canCall) => {
  const row = TemplateReader.getTemplateArray(TemplateReader.CITY).find(({ cityType }) => cityType === 3)!;
  const cell = { m_nCityID: row.id, m_temCity: row, m_nLegionID: 8, m_nWarType: WarType.NPC, m_nState };
  CityData.inst.m_mapCity.set(row.id, Object.assign(new CityCellData(), cell, { m_nFire: legion ? 0 : 1 }));
  Object.assign(LegionData.inst, { m_nID: legion, m_aryLegionBarracksArmy: [{ m_nPlayerUID: 1 }] });
  openPanel(Idx.MAP_CIEWCITYPOPUP, { cityId: row.id });
  const [call, send] = ['btn_Fire', 'btn_Redeploy'].map((name) => childAt(viewOf(Idx.MAP_CIEWCITYPOPUP), name));
  expect([call.text, call.enabled, send.enabled]).toEqual(['Rally(0)', canCall, true]);
  LegionData.inst.m_aryLegionBarracksArmy = [];
});

describe('the menu of a city that legions fight for', () => {
  const OWN = 7;
  const OTHERS = 8;
  const { PEACE, PROTECTED, FOUGHT_FOR } = CityState;
  it.each([
    ['a small city', 1, { m_nState: PEACE }, 'detail fire war chapter', false],
    ['a small city of the own legion', 1, { m_nLegionID: OWN }, 'detail war chapter', false],
    ['a large city of another legion', 3, { m_nLegionID: OTHERS }, 'detail declare chapter', false],
    ['a protected city', 3, { m_nLegionID: OTHERS, m_nState: PROTECTED }, 'detail declare chapter', true],
    [
      'a city that another legion attacks',
      3,
      { m_nState: FOUGHT_FOR, m_strAtkName: '8' },
      'detail declare chapter',
      true,
    ],
    [
      'a city that the own legion attacks',
      3,
      { m_nState: FOUGHT_FOR, m_strAtkName: '7' },
      'detail fire fight chapter',
      false,
    ],
    [
      'a city to which the legion is called',
      3,
      { m_nState: FOUGHT_FOR, m_strAtkName: '7', m_nFire: 1 },
      'detail fight chapter',
      false,
    ],
    [
      'a city that an NPC army attacks',
      3,
      { m_nLegionID: OTHERS, m_nState: FOUGHT_FOR, m_nWarType: WarType.NPC, m_strAtkName: 'Raiders' },
      'detail fire fight chapter',
      false,
    ],
    ['the goal of a crusade', 11, {}, 'war crusade', false],
  ])('%s', (_name, cityType, state, buttons, grayed) => {
    LegionData.inst.m_nID = OWN;
    const row = TemplateReader.getTemplateArray(TemplateReader.CITY).find((one) => one.cityType === cityType)!;
    const { id } = row;
    const cell = Object.assign(new CityCellData(), { m_nCityID: id, m_temCity: row }, state);
    CityData.inst.m_mapCity.set(id, cell);
    openPanel(Idx.MAP_CITYOPERATIONG, { cityID: id });
    const ring = viewOf(Idx.MAP_CITYOPERATIONG);
    const war = ['war', 'declare', 'fight'][pageOf(ring, 'c_war')];
    const shown = ['detail', 'fire', 'war', 'chapter', 'crusade'].filter(
      (name) => childAt(ring, `btn_${name}`).visible,
    );
    expect([shown.join(' ').replace('war', war), childAt(ring, 'btn_war').grayed]).toEqual([buttons, grayed]);
    if (!('m_nState' in state) || state.m_nState !== PROTECTED) return;
    const shows = vi.spyOn(PanelManage.inst, 'showPanel');
    childAt(ring, 'btn_war').event('click');
    expect(
      shows.mock.calls.map(([id]) => id),
      'says why',
    ).toEqual([Idx.COMMON_PROMPT_TEXT]);
    shows.mockRestore();
  });
});

it.each([
  ['a city, whose war button blinks', { city: '3', flashcity: 'btn_war' }, 3, 'btn_war'],
  ['the last open city if the given one is closed', { cityOrMAX: '9' }, 3, ''],
  ['the goal of a crusade', { cityOrMAX: '1001' }, 1001, '', 5],
  ['the last city with a battle to sweep', { city: '-5' }, 1, ''],
  ['the last city of all when every one is cleared', { cityOrMAX: '99' }, 24, 'btn_hero', 24],
  [
    'the last cleared city while the player’s level is too low for the next one',
    { cityOrMAX: '99' },
    4,
    'btn_hero',
    4,
    7,
  ],
])('a link leads to %s', (_name, parameters, target, blinking, cleared = 2, level = 60) => {
  Object.assign(ManageBasis.CharData, { lv: level });
  receive(...Array.from({ length: cleared }, (_, i) => city(i + 1, stars(i + 1), i ? {} : { ordinaryStar: [3] })));
  const go = vi.spyOn(WorldMap, 'MapMoveToCity').mockReturnValue();
  new WMapScene().jumpTo(new Map(Object.entries(parameters)));
  expect([go.mock.calls[0][0], WMapCitySelectData.WMapComFlash]).toEqual([target, blinking]);
  go.mockRestore();
});

it('a link to battles opens the list of instances when the whole campaign is won', () => {
  Object.assign(ManageBasis.CharData, { lv: 60 });
  const won = { ordinaryStar: [3], passHeroValid: true };
  const jump = (last: object) => {
    receive(...Array.from({ length: 24 }, (_, i) => city(i + 1, stars(i + 1), i === 6 ? last : won)));
    const go = vi.spyOn(WorldMap, 'MapMoveToCity').mockReturnValue();
    const show = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
    new WMapScene().jumpTo(new Map([['cityOrMAX', '99']]));
    const ways = [go.mock.calls.map(([id]) => id), show.mock.calls.map(([id]) => id)];
    go.mockRestore();
    show.mockRestore();
    return ways;
  };
  expect([jump({}), jump(won)]).toEqual([
    [[7], []],
    [[], [Idx.INSTANCE_LIST]],
  ]);
});

it('each line of an officer’s pay shows its amount and its source', () => {
  const list = UiPackage.createComponent('Arena/GodLayer2')!.getChild('lst_output');
  list.data = [`3:${ItemId.SILVER}:5|2`, `3:${ItemId.SILVER}:7`];
  list.itemRenderer = CityData.onCityOfficerRenderer;
  list.numItems = 2;
  const lines = [0, 1].map((index) => list.rowAt(index)!);
  expect(lines.map((line) => [pageOf(line, 'c_state'), /\d+/.exec(line.getChild('title').text)?.[0]])).toEqual([
    [2, '5'],
    [0, '7'],
  ]);
});
