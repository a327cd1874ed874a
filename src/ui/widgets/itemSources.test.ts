/*
 * Checks how the sources of one item are sorted, which places they offer, which parameters their
 * links carry, and what blocks them. The cases share one path: `useSources` installs small tables,
 * `sourcesOf` turns the rows for item 50 into sources, and the function under test receives these.
 * The state of the player comes from mocks that `beforeEach` puts on the shared `ManageBasis`. An
 * expected value therefore often depends on a table row and a mock together, so changing either
 * can affect several tests.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { table } from '../framework/testing/panels';
import { leadsToItem, obstacleOf } from './itemSources';
import { linkParameters } from './sourceLinks';
import { placesOf, type Source } from './sourcePlaces';
import { sourcesOf } from './sourceOrder';

const ITEM = 50;

/** Fields of the rows: name, function, panel, parameters, activities, sort. */
function useSources(...rows: [string, number, number, string, string, number][]): void {
  // The rows belong to item 50 because their `from` is 9, the `drop` of that item. Their ids
  // follow the argument order, so the same row gets another id when the rows are passed in another
  // order.
  TemplateReader.useTables({
    Item: table('id name type drop data', [ITEM, 'Soul', 7, 9, '1001:40'], [51, 'Bundle', 3, 0, '']),
    DropFrom: table(
      'id from name funid pl_id pl_param activityID sort',
      ...rows.map(([name, funid, panel, param, activities, sort], i) => [
        i + 1,
        9,
        name,
        funid,
        `2:${panel}`,
        param,
        activities,
        sort,
      ]),
    ),
    FunctionLv_A: table('id lv memo', [20100, 1, ''], [20200, 99, ''], [60100, 5, '']),
    City: table('id name heroId', [1, 'Ford', 1], [2, 'Towers', 2], [3, 'Gate', 1001]),
    FBClassicSection: table('id cid name', [101, 1, 'First Ring'], [201, 2, 'First Gate']),
    FactionKillReward: table('id lv', [1, 5], [12, 5]),
    Language: table(
      'id name',
      [105069, 'Not cleared yet'],
      [105092, 'Opens at Lv. {s1}'],
      [105211, 'Not open yet'],
      [108234, 'None yet'],
      [201208, 'City not cleared'],
      [601087, 'No legion'],
    ),
    Hero: table('id needSoul', [1001, ITEM]),
  });
}

/**
 * Installs a single row without an activity and returns its source. The tables of an earlier call
 * no longer count, so a test needs one call for each source.
 */
const source = (panel: number, param: string, funid = 0): Source => {
  useSources(['a', funid, panel, param, '0', 1]);
  return sourcesOf(ITEM)[0];
};

/**
 * Ids, as strings, of the items that the bag holds once. While it is empty, each item count is 0.
 */
let bundles: string[];
/**
 * Ids of the taken rewards, joined by ",".
 */
let taken: string;
let groups: unknown[];

// The mocks read `bundles`, `taken` and `groups` when they are called, so a test can assign new
// values without installing the mocks again.
beforeEach(() => {
  bundles = [];
  taken = '';
  groups = [];
  // Only function 20200 is locked. Its `lv` of 99 in the table is also the number in the expected
  // "Opens at Lv. 99".
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => id !== 20200);
  Object.assign(ManageBasis, {
    CharData: { lv: 10, armyFood: 1000 },
    PlayerGroupsData: { getAutoGroupsArr: () => groups },
    TaskLogic: {
      // A getter, so that a later change of `taken` is seen. `Object.assign` copies the reference
      // to `TaskLogic` and does not evaluate getters inside it.
      get m_cityWarorBattleTask() {
        return { citywarIndex: taken };
      },
      getDailyCurAvailableExp: () => 0,
      getTaskCityExp: () => 5,
    },
    ActivityLogic: {
      // Only activity 6 exists. A row with "5" thus has no running activity, while "5,6" has one.
      getDataByDefineID: (id: number) => (id === 6 ? { activityId: 600 } : null),
      getDataByPanelID: (id: number) => (id === 1406 ? { activityId: 700 } : null),
      isStart: () => true,
    },
  });
  Object.assign(ManageBasis.classes, {
    HeroData: { getCombatNeedFood: () => 100 },
    ActivityLogic: {
      // Hero 1001 is also the one in the `data` of item 50, "1001:40", so the hero recruitment
      // leads to this item.
      getActivityGodRecruitHeroIDs: () => [1001],
      getActivityGodRecruitArmyIDs: () => [],
      getActivityRecruitID: () => 0,
      getPayFirstHeroTab: () => 2,
    },
    WorldMapData: { getMaxCityClearanceId: () => 2, getCityIsClearance: (id: number) => id <= 2 },
    BagData: { inst: { getItemNum: (id: number) => (bundles.includes(String(id)) ? 1 : 0) } },
    ShopLogic: {
      // The bundle on sale is item 51, not the item whose sources are sought.
      getShopResBundle: () => [{ temShop: { item: '3:51:1' } }],
      getHaveShopItem: (type: number) => (type === 12 ? 0 : -1),
    },
    BuildData: { instance: { getBuildByBuildID: (id: number) => (id === 7 ? {} : null) } },
    InstanceJDZYLogic: { getJDZYIsOpen: (chapter: number) => chapter === 2 },
    TechLogic: { data: { getTechLevel: () => 3 } },
  });
});

it('sorts usable sources first, whatever the original order', () => {
  const rows: Parameters<typeof useSources> = [
    ['plain late', 20100, 900, '', '0', 9],
    ['plain early', 20100, 900, '', '0', 2],
    ['closed', 20200, 900, '', '0', 1],
    ['closed too', 20200, 900, '', '0', 0],
    ['no building', 0, 900, 'bd_view:8_1', '0', 1],
    ['building', 0, 900, 'bd_view:7_1', '0', 3],
    ['no city', 0, Panel.MAP_HEROFIGHTING, 'city:3_4', '0', 1],
    ['no bundle', 0, Panel.BUILD_RESOURCE_ADD_WND, '', '0', 1],
    ['city war', 0, Panel.FORCE_MAIN, 'tab:2', '0', 8],
    ['nothing in the bag', 0, Panel.BAG_DLG, 'item:5_6', '0', 1],
    ['daily done', 0, Panel.TASK_DLG, 'tab:1', '0', 1],
    ['city tasks', 0, Panel.TASK_DLG, 'tab:3', '0', 4],
    ['tab ten', 0, Panel.TASK_DLG, 'tab:10', '0', 5],
  ];
  // The first six are usable. City war leads them in spite of its sort value 8; the others follow
  // by ascending sort, from 2 to 9. Among the unusable ones, the five with sort 1 keep a fixed
  // order by the kind of obstacle, and the locked functions come last, 0 before 1.
  const wanted = [
    'city war',
    'plain early',
    'building',
    'city tasks',
    'tab ten',
    'plain late',
    'daily done',
    'nothing in the bag',
    'no bundle',
    'no city',
    'no building',
    'closed too',
    'closed',
  ];
  // Each turn moves the first rows to the end, so that every row starts the table once. An order
  // that relied on position or row id would fail in some turn.
  for (let turn = 0; turn < rows.length; turn++) {
    useSources(...rows.slice(turn), ...rows.slice(0, turn));
    expect(sourcesOf(ITEM).map(({ name }) => name)).toEqual(wanted);
  }
  // Reward 1 is taken. Reward 12 must not count as taken because its id contains a 1.
  taken = '1';
  // Uses the tables that the last turn of the loop has left.
  expect(sourcesOf(ITEM)[0].name).toBe('city war');
  // Now both rows of `FactionKillReward` are taken, so the city war loses its place at the top.
  taken = '1,12';
  expect(sourcesOf(ITEM)[0].name).not.toBe('city war');
});

// City 0 means the furthest cleared city: the mock returns 2, hence "Towers", but the place keeps
// id 0. City 3 is closed because only ids up to 2 are cleared.
it('lists the places of a source, with the reason if one is closed', () => {
  expect(placesOf(source(Panel.MAP_HEROFIGHTING, 'city:0_1_3'))).toEqual([
    { id: 0, name: 'Towers', open: true, why: '' },
    { id: 1, name: 'Ford', open: true, why: '' },
    { id: 3, name: 'Gate', open: false, why: 'Not cleared yet' },
  ]);
  // Sections open with their chapter, the `cid` of their row. Section 101 belongs to chapter 1,
  // which is closed, and 201 to chapter 2, which is open.
  expect(placesOf(source(Panel.INSTANCE_JDZY, 'dungeonid:101_201')).map(({ name, open }) => [name, open])).toEqual([
    ['First Ring', false],
    ['First Gate', true],
  ]);
});

describe('the parameters of a link', () => {
  it.each<[string, number, string, number | null, string]>([
    ['the chosen city', Panel.MAP_HEROFIGHTING, 'tab:1,city:1_2', 1, 'tab:1,cityId:1'],
    ['the furthest city', Panel.MAP_HEROFIGHTING, 'city:0', 0, 'cityId:2'],
    ['no races', Panel.LEGION_TASK_RACE, 'FactionRace:1_2,tab:3', 1, 'tab:3'],
    ['the item', Panel.WAREHOUSE_DLG, 'tab:1', null, 'tab:1,resID:50'],
    ['the level', Panel.INSTANCE_YXSL, 'dungeonid:101_102,tab:1', 102, 'levelId:102,tab:1'],
    ['the chapter', Panel.INSTANCE_JDZY, 'tab:1_2', 2, 'tab:2'],
    ['item and number', Panel.SMITHY_GETMATERIAL_WND, '', null, 'itemID:50,needNum:7'],
    ['the tab of the hero', Panel.ACTIVITY_PAY_FIRST, '', null, 'param:2'],
    ['the item to look for', Panel.RMAP_SHOW_EXPLORE, 'tab:1,itemId:-1', null, 'tab:1,itemId:50'],
    ['no item to look for', Panel.RMAP_SHOW_EXPLORE, 'tab:12,itemId:0', null, 'tab:12'],
    ['the activity', Panel.WELFARE, 'panelID:1406', null, 'defaultActID:700,tab:50'],
    ['what the table says', 900, 'tab:1,x:2', null, 'tab:1,x:2'],
  ])('contain %s', (_name, panel, param, chosen, expected) => {
    // The 7 is the needed number and shows up only in the "item and number" case. `chosen` is the
    // id of a place, or null if none was picked; 0 is a real choice and becomes `cityId:2`. The
    // comparison is between strings, so the order of the parameters counts too.
    expect(linkParameters(source(panel, param), ITEM, 7, chosen)).toBe(expected);
  });
});

it.each<[string, number, string, string, boolean]>([
  ['whose activity is not running', 900, '', '5', false],
  ['whose activity is running', 900, '', '5,6', true],
  ['that recruits the hero of the soul item', Panel.ACTIVITY_HERO_RECRUIT, '', '0', true],
  ['that recruits another hero', Panel.ACTIVITY_RECRUIT, '', '0', false],
  ['for a technology that is already researched', Panel.TECH_DLG, 'uplevelTechID:4,TechLv:3', '0', false],
  ['for a technology that can be researched', Panel.TECH_DLG, 'uplevelTechID:4,TechLv:4', '0', true],
  ['of the treasury', Panel.LEGION_BAOKU, 'tab:0', '0', true],
  ['for the legion shop, which does not sell the item', Panel.LEGION_BAOKU, 'tab:1', '0', false],
  ['whose panel id only begins like another one', 13201, '', '0', true],
])('a source %s', (_name, panel, param, activities, leads) => {
  useSources(['a', 0, panel, param, activities, 1]);
  expect(leadsToItem(sourcesOf(ITEM)[0], ITEM)).toBe(leads);
});

// An empty text means that nothing blocks the row. Some rows have two obstacles and fix which one
// is named: the level comes before the activity that is not running, and the lack of a legion
// before the shop that does not sell the item. The last case depends on city 3, which belongs to
// hero 1001 and is not cleared.
it.each<[string, number, number, string, string, number]>([
  ['', 20100, 900, '', '0', 0],
  ['Opens at Lv. 99', 20200, 900, '', '5', 0],
  ['Not open yet', 0, 900, '', '5', 0],
  ['No legion', 60100, Panel.LEGION_BAOKU, 'tab:1', '0', 0],
  ['None yet', 60100, Panel.LEGION_BAOKU, 'tab:1', '0', 7],
  ['', 60100, Panel.LEGION_BAOKU, 'tab:0', '0', 7],
  ['None yet', 0, Panel.BUILD_RESOURCE_ADD_WND, '', '0', 0],
  ['', 0, Panel.MAP_HEROFIGHTING, 'city:3', '0', 0],
  ['City not cleared', 0, Panel.HERO_FRAGMENT_DROP_TOTAL, '', '0', 0],
])('a row says "%s" in place of its button', (words, funid, panel, param, activities, legionID) => {
  // `beforeEach` does not set `LegionData`, so each case brings its own. A `legionID` of 0 means
  // that the player has no legion.
  Object.assign(ManageBasis.classes, { LegionData: { inst: { legionID } } });
  useSources(['a', funid, panel, param, activities, 1]);
  expect(obstacleOf(sourcesOf(ITEM)[0], ITEM)).toBe(words);
});
