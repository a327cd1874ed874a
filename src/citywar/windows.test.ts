/*
 * Opens the real windows for groups and city wars in a headless world and operates them as a
 * player would. `push` and the reply handlers play the part of the server, and `sent` collects the
 * requests that the windows make instead of sending them. The tests then compare rows, texts,
 * visible windows and requests. The world, the spies from `beforeAll` and the singletons are
 * shared by all tests, so `beforeEach` closes the windows and resets the player's data. Windows
 * redraw with a delay, which is why `world.advance` follows most actions.
 */
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { BattleType } from '../core/BattleType';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { catchRequests, sent } from '../core/testing/sentRequests';
import { stage } from '../engine/Stage';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import '../fieldmap/register';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { field } from '../fieldmap/shownMap';
import '../hero/register';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroDataClass } from '../hero/heroes/HeroDataClass';
import type { HeroTeamParam } from '../hero/teams/HeroTeamParam';
import { BagData } from '../items/BagData';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import { decode, Proto } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { CityCellData } from '../worldmap/CityCellData';
import { CityData } from '../worldmap/CityData';
import { CityState, Side } from '../worldmap/cityRules';
import { WorldMapData } from '../worldmap/WorldMapData';
import { AutoState } from './AutoState';
import { CityWarLogic } from './CityWarLogic';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { PlayerGroupsData } from './PlayerGroupsData';
import './register';
import { CityWarData } from './war/CityWarData';
import { CityWarDialog } from './war/CityWarDialog';
import { CityWarGroupData } from './war/CityWarGroupData';
import { partOf } from '../core/testing/partOf';

const { API } = Proto;
const LEVEL = 50;
const CITY = 4;
let world: World;
/**
 * What `BagData.getItemNum` returns for any item. Tests change it to decide how many revivals the
 * player can pay for.
 */
let revivals = 0;

/**
 * A group as the server sends it, with default values for what is not given. It has six places for
 * heroes, where -1 is an empty one, and its first hero is 1000 + `uid`. `createts` grows with
 * `uid`, so groups with lower ids are older.
 */
const record = (uid: number, more: object = {}) =>
  Object.assign(decode('ProtoGroups.PlayerGroups', new Uint8Array()), {
    uid,
    name: `G${uid}`,
    heroStr: `${1000 + uid},-1,-1,-1,-1,-1`,
    createts: uid,
    ...more,
  });
/**
 * Imitates the server's update of groups. Groups that are not named in it stay as they are, so a
 * test can change one group after the other.
 */
const push = (...groups: ReturnType<typeof record>[]) => {
  PlayerGroupsLogic.recvGroupsUpdateGroupsReq({
    playerGroups: Object.fromEntries(groups.map((group) => [group.uid, group])),
  });
  world.advance(50);
};
/** Component with the list of groups. In the troops window, this list is on a separate page. */
const listOwner = (panel: Idx) =>
  panel === Idx.FORCE_MAIN
    ? PanelManage.inst.getPanelById(panel)!.getComByIdx(FunctionManageIdx.TROOPS_GROUPS)!.m_comBase
    : viewOf(panel);
/**
 * Names of the groups in the order of their rows. Row 0 is not a group, so the list has one row
 * more than there are names, and group rows start at 1.
 */
const names = (panel: Idx) => {
  const view = listOwner(panel);
  const { numItems } = childAt<UiList>(view, 'lst_team');
  return Array.from({ length: numItems - 1 }, (_, i) => childAt(rowOf(view, 'lst_team', i + 1), 'text_team_name').text);
};
/**
 * `row` counts like the list itself, so the first group is row 1.
 */
const press = (panel: Idx, row: number, button: string) =>
  childAt(rowOf(listOwner(panel), 'lst_team', row), button).dispatch('click');
const open = (panel: Idx, fields: object = {}) => {
  openPanel(panel, fields);
  world.advance(50);
};

beforeAll(async () => {
  // The code of the windows must be loaded before `startPanels` builds the world in which they
  // open.
  await loadPanelCode();
  world = startPanels({}, { lv: LEVEL, GuideDone: [] });
  // From here on `Requests.send` is a mock. Its calls also keep the options of each request, which
  // some tests need to imitate a reply.
  catchRequests();
  Object.assign(ManageBasis.classes, { BagData, LegionData });
  ManageBasis.PlayerGroupsData = PlayerGroupsData.inst;
  vi.spyOn(BagData.inst, 'getItemNum').mockImplementation(() => revivals);
  vi.spyOn(PlayerGroupsData, 'checkGuide').mockReturnValue(false);
});

beforeEach(() => {
  // The windows close before the data is cleared, so that none of them redraws with groups that
  // are gone.
  PanelManage.inst.hideAllNoMainUI();
  // The array is imported from the helper that fills it, so it is emptied in place.
  sent.length = 0;
  // 10003 is the player's food; one test sets it to 0.
  CharData.m_aryBaseAttr = { 10003: 1e6, 20199: LEVEL };
  PlayerGroupsData.clearData();
  // The heroes of groups 1 to 3, matching the ids that `record` gives them.
  for (const id of [1001, 1002, 1003])
    HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: id, lv: 1, job: 1 });
});

it('a changed team is saved for the right group even if the list was sorted meanwhile; a closed tab opens the groups', () => {
  push(record(1), record(2), record(3));
  // Tab 4 is not open to this player. The window shows three tabs and falls back to the groups.
  open(Idx.FORCE_MAIN, { tab: 4 });
  expect([names(Idx.FORCE_MAIN), childAt<UiList>(viewOf(Idx.FORCE_MAIN), 'lst_tab').numItems]).toEqual([
    ['G1', 'G2', 'G3'],
    3,
  ]);
  press(Idx.FORCE_MAIN, 2, 'btn_item1');
  world.advance(50);
  // The callback and the id are kept as the team window received them, before the list changes.
  const { hCallback, nGroupUID } = PanelManage.inst.getPanelById(Idx.HERO_TEAM_WND)!.panelData as HeroTeamParam;
  // Group 1 sets out, which may move the rows. If the callback remembered row 2 instead of the id,
  // it could now save the wrong group.
  push(record(1, { state: HeroState.RMAP }));
  hCallback!.runWith([1002, -1, -1, -1, -1, -1], 'New', nGroupUID);
  expect(sent.at(-1)).toEqual([
    API.ProtoGroups_GroupsAddGroupReq,
    { groupUid: 2, name: 'New', heroStr: '1002,-1,-1,-1,-1,-1' },
  ]);
});

it('a team and its new name stay on screen until the server has saved them', () => {
  push(record(1), record(2));
  open(Idx.FORCE_MAIN, { tab: 4 });
  const openTeam = (row: number) => {
    press(Idx.FORCE_MAIN, row, 'btn_item1');
    world.advance(50);
  };
  openTeam(1);
  const view = viewOf(Idx.HERO_TEAM_WND);
  // Only sends the request. No reply arrives until a test calls `arrives`.
  const save = () => childAt(view, 'btn_ok').dispatch('click');
  childAt(view, 'text_name').text = 'Hills';
  // The second attempt shows that the player can save again when no reply has come: the same name
  // is sent once more and the window stays open.
  for (const attempt of [1, 2]) {
    sent.length = 0;
    save();
    expect([sent.map(([, { name }]) => name), isShown(Idx.HERO_TEAM_WND)], `${attempt}`).toEqual([['Hills'], true]);
  }
  // Imitates the reply to the latest request to save. `Requests.answered` holds the context of
  // that request while the handler runs, so that the handler can tell what was saved. The result
  // is whether the window has closed.
  const arrives = () => {
    const [, , options] = vi
      .mocked(Requests.send)
      .mock.calls.findLast(([code]) => code === API.ProtoGroups_GroupsAddGroupReq)!;
    Requests.answered = options!.context;
    PlayerGroupsLogic.recvGroupsAddGroupReq({ playerGroups: record(1) });
    // Reset at once, or later handlers would take their messages for the reply to this request.
    Requests.answered = undefined;
    return !isShown(Idx.HERO_TEAM_WND);
  };
  // The last request contained 'Hills'. If its reply closed the window, the new name 'Rivers'
  // would be lost.
  childAt(view, 'text_name').text = 'Rivers';
  expect(arrives(), 'changed once more').toBe(false);
  save();
  expect(arrives()).toBe(true);
  openTeam(1);
  save();
  // The player closes team 1 without waiting and opens team 2. The late reply belongs to team 1
  // and must not close the window of the other team.
  PanelManage.inst.hidePanel(Idx.HERO_TEAM_WND);
  openTeam(2);
  expect(arrives(), 'another one is being changed').toBe(false);
  PanelManage.inst.hidePanel(Idx.HERO_TEAM_WND);
});

it('the list of groups keeps its scroll position when their wars change', () => {
  // Twelve groups make the list long enough to scroll.
  push(...Array.from({ length: 12 }, (_, i) => record(i + 1)));
  open(Idx.FORCE_MAIN);
  const { scrollPane } = childAt<UiList>(listOwner(Idx.FORCE_MAIN), 'lst_team');
  scrollPane!.posY = 200;
  // The empty reply still makes the window refresh its groups. A list that was built anew would
  // jump back to the top.
  CityWarLogic.recvPlayerDispatchGroup(decode('ProtoCityWar.CityWarGetPlayerDispatchGroupResp', new Uint8Array()));
  world.advance(50);
  expect(scrollPane!.posY).toBe(200);
});

it('sends a group to the barracks if there is food for it, and otherwise shows where to get food', () => {
  // Group 1 is idle, group 2 is on the field map and group 3 is in the barracks already. Only the
  // first and the third can do something here, so group 2 is missing from the list.
  push(record(1), record(2, { state: HeroState.RMAP }), record(3, { state: HeroState.CAMP, battleUid: 33 }));
  open(Idx.COMMON_GROUP_DISPATCH, { nType: HeroState.CAMP, nFormationID: BattleType.COMBAT_TYPE_GCZ });
  expect(names(Idx.COMMON_GROUP_DISPATCH)).toEqual(['G1', 'G3']);
  CharData.m_aryBaseAttr[10003] = 0;
  // The first call is caught, so the window about food does not really open. Later calls would go
  // through to the real method, hence the check of exactly one id.
  const show = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValueOnce(true);
  press(Idx.COMMON_GROUP_DISPATCH, 1, 'btn_item1');
  expect([sent, show.mock.calls.map(([id]) => id)]).toEqual([[], [Idx.COMMON_ITEM_ACCESSPOPUP]]);
  show.mockRestore();
  CharData.m_aryBaseAttr[10003] = 1e6;
  press(Idx.COMMON_GROUP_DISPATCH, 1, 'btn_item1');
  // The same button has the opposite effect for group 3, because it is in the barracks: it is
  // taken out. The request names it by its `battleUid`, 33, not by its group id.
  press(Idx.COMMON_GROUP_DISPATCH, 2, 'btn_item1');
  expect(sent).toEqual([
    [API.ProtoFaction_FactionAssembleArmyReq, { groupUid: 1, heroUid: [] }],
    [API.ProtoFaction_FactionBarracksDeleteReq, { armyUid: 33 }],
  ]);
});

it('groups keep their rows while the player sends them, until he forms a new one', () => {
  push(record(1), record(2), record(3));
  // `strTypeParam` holds the city and the side for which the groups are sent.
  open(Idx.COMMON_GROUP_DISPATCH, { nFormationID: BattleType.COMBAT_TYPE_GCZ, strTypeParam: `${CITY},1` });
  // Group 1 now fights at the city. Sorted anew, it would move behind the idle groups, and the
  // next tap of the player could hit the wrong row.
  push(record(1, { state: HeroState.CITY_WAR, param: `${CITY},0,1`, battleUid: 71 }));
  expect(names(Idx.COMMON_GROUP_DISPATCH)).toEqual(['G1', 'G2', 'G3']);
  // A dismissed group keeps its row too, but grayed, so that the rows below do not move up.
  PlayerGroupsLogic.recvGroupsDismissGroupsReq({ uids: [2] });
  world.advance(50);
  const row = rowOf(viewOf(Idx.COMMON_GROUP_DISPATCH), 'lst_team', 2);
  expect([names(Idx.COMMON_GROUP_DISPATCH), row.grayed]).toEqual([['G1', 'G2', 'G3'], true]);
  push(record(4));
  // The new group makes the list sort again: G2 is gone, the idle groups G3 and G4 come first, and
  // G1 is last because it is fighting.
  expect(names(Idx.COMMON_GROUP_DISPATCH)).toEqual(['G3', 'G4', 'G1']);
});

it('a new team for the field map is selected for the next march before the server has replied', () => {
  field.map = partOf({ MapType: 0 });
  // `field` is shared with the other tests, so the map is removed even if an expectation fails.
  onTestFinished(() => void (field.map = null));
  vi.spyOn(PropertySLogic.inst, 'getTotalAttr').mockReturnValue(3);
  push(record(1, { state: HeroState.RMAP }), record(2));
  open(Idx.RMAP_MARCHING_PANEL);
  // Group 1 is on the map already, so it is the selection at first.
  expect(ResouMapData.CurrTeamUid).toBe(1);
  childAt(rowOf(viewOf(Idx.RMAP_MARCHING_PANEL), 'list', 0), 'btn_click').dispatch('click');
  world.advance(50);
  // The row is looked up by name, since the order of the list is not what this test is about. The
  // 1 is added because `names` leaves out row 0.
  press(Idx.COMMON_GROUP_DISPATCH, names(Idx.COMMON_GROUP_DISPATCH).indexOf('G2') + 1, 'btn_item1');
  // No reply is given here, so the selection must come from the client alone and must outlast the
  // redraws in this time.
  world.advance(1000);
  expect(ResouMapData.CurrTeamUid).toBe(2);
});

it('rows and selection on the field map stay the same while teams set out', () => {
  field.map = partOf({ MapType: 0 });
  onTestFinished(() => void (field.map = null));
  vi.spyOn(PropertySLogic.inst, 'getTotalAttr').mockReturnValue(4);
  const waits = { secstate: HeroCityWarState.RMAP };
  // The later `changeTime` comes first, so group 1 is in row 1 and group 2 in row 2.
  push(record(1, { ...waits, changeTime: 2 }), record(2, { ...waits, changeTime: 1 }));
  open(Idx.RMAP_MARCHING_PANEL);
  childAt(rowOf(viewOf(Idx.RMAP_MARCHING_PANEL), 'list', 1), 'btn_click').dispatch('click');
  const rows = () =>
    [1, 2].map((row) => childAt(rowOf(viewOf(Idx.RMAP_MARCHING_PANEL), 'list', row), 'text_name').text);
  // Group 2 now has change time 3 and the new group 3 has 4, so sorting again would put both
  // before group 1. The open window must keep its order and the selected team.
  push(record(2, { state: HeroState.RMAP, changeTime: 3 }), record(3, { state: HeroState.RMAP, changeTime: 4 }));
  world.advance(1000);
  expect([rows(), ResouMapData.CurrTeamUid]).toEqual([['G1', 'G2'], 1]);
});

it('revives the groups that the items pay for, and closes when nothing is left to do', () => {
  // A group that has fallen at the city. Its `battleUid` is 70 + `uid`, so a request shows which
  // of the two ids was used.
  const fallen = (uid: number) =>
    record(uid, {
      state: HeroState.CITY_WAR,
      secstate: HeroCityWarState.DEAD,
      param: `${CITY},0,1`,
      battleUid: 70 + uid,
    });
  revivals = 10;
  push(fallen(1), fallen(2));
  open(Idx.COMMON_GROUP_DISPATCH, {
    nType: HeroState.CITY_WAR,
    nFormationID: BattleType.COMBAT_TYPE_GCZ,
    strTypeParam: `${CITY},1`,
  });
  expect(pageOf(viewOf(Idx.COMMON_GROUP_DISPATCH), 'c_resurrection')).toBe(1);
  press(Idx.COMMON_GROUP_DISPATCH, 2, 'btn_item1');
  // Row 2 is group 2, and the request names it by its `battleUid`, 72.
  expect(sent).toEqual([[API.ProtoCityWar_CityWarReviveHeroReq, { heroStrs: '', cityId: CITY, groupUid: [72] }]]);
  // Group 2 fights again, and group 1 is still fallen but there are no items left to revive it.
  // With nothing to do for either, the window must close by itself.
  revivals = 0;
  push(record(2, { state: HeroState.CITY_WAR, secstate: HeroCityWarState.COMBAT, param: `${CITY},1,1` }));
  expect(isShown(Idx.COMMON_GROUP_DISPATCH)).toBe(false);
});

// The rows vary the owner and the size of the city. The own legion's city qualifies even with type
// 3, while a city without an owner qualifies with type 1 but not with type 3.
it.each([
  ['the own legion holds', { m_nLegionID: 7, m_temCity: { cityType: 3 } }, true],
  ['no legion holds', { m_temCity: { cityType: 1 } }, true],
  ['another legion holds', { m_nLegionID: 9, m_temCity: { cityType: 1 } }, false],
  ['no legion holds, but which is too large', { m_temCity: { cityType: 3 } }, false],
])('offers to send a group automatically to a city that %s: %s', (_what, more, isOffered) => {
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(Object.assign(new CityCellData(), more));
  // The other conditions are met in every row, so that owner and size alone decide.
  vi.spyOn(WorldMapData, 'getCityIsClearance').mockReturnValue(true);
  Object.assign(LegionData.inst, { m_nID: 7 });
  vi.spyOn(LegionData, 'isHaveLegion').mockReturnValue(true);
  push(record(1));
  open(Idx.COMMON_GROUP_DISPATCH, { nFormationID: BattleType.COMBAT_TYPE_GCZ, strTypeParam: `${CITY},1` });
  expect(childAt(rowOf(viewOf(Idx.COMMON_GROUP_DISPATCH), 'lst_team', 1), 'btn_guaji').visible).toBe(isOffered);
});

it.each([
  ['a winner reads the old and the new level of the city', Side.ATTACK, 9, 'Bears has taken Millbrook.', 'Lv. 5 → 6'],
  ['a player who only watched reads the new owner', Side.NONE, 9, 'Bears has taken Millbrook.', ''],
  ['a legion without a road to the city has freed it', Side.DEFENCE, 0, 'Millbrook belongs to nobody now.', ''],
])('%s', (_what, myType, occupyId, outcome, growth) => {
  // The city already has its new level, 6. The level during the war, 5, reaches the window as
  // `cityLevel`; without it the window could not show the change.
  const city = Object.assign(new CityCellData(), { m_cityLevel: 6, m_temCity: { cityLvMax: 50 } });
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
  vi.spyOn(CityData, 'isNormalCity').mockReturnValue(true);
  // Id 0 stands for no legion, so the last row finds no name and the text must say that the city
  // belongs to nobody.
  vi.spyOn(LegionData, 'getLegionSimpleInfo').mockImplementation((id) =>
    id ? partOf({ strName: 'Bears' }) : undefined,
  );
  const war = Object.assign(new CityWarData(), { myType, cityName: 'Millbrook' });
  open(Idx.CITY_WAR_RESULT, { data: { result: 1, occupyId }, war, cityLevel: 5 });
  const view = viewOf(Idx.CITY_WAR_RESULT);
  expect(childAt(view, 'txt_resultd').text).toBe(outcome);
  expect(childAt(view, 'text_citylv_change').text).toContain(growth);
});

it('an automatic war costs less food when a group is removed from it', () => {
  push(record(1), record(2));
  open(Idx.FORCE_AUTO_CITY);
  const view = viewOf(Idx.FORCE_AUTO_CITY);
  // A click on the empty slot opens the window in which groups are selected.
  rowOf(view, 'lst_force', 0).getChild('btn_click').dispatch('click');
  world.advance(50);
  const teams = viewOf(Idx.FORCE_AUTO_SEND);
  // The clicks select both groups. Nothing is taken over until the button below confirms the
  // selection.
  for (const row of [1, 2]) rowOf(teams, 'lst_team', row).dispatch('click');
  childAt(teams, 'btn_resurrection').dispatch('click');
  world.advance(50);
  const cost = () => childAt(view, 'lbl_cost/title').text;
  const both = cost();
  childAt(rowOf(view, 'lst_force', 0), 'btn_delete').dispatch('click');
  // One group costs 28.8K and two cost 57.6K. The patterns check only the end of the text, after
  // the slash, so the food that the player has does not matter.
  expect([both, cost()]).toEqual([expect.stringMatching('/57.6K$'), expect.stringMatching('/28.8K$')]);
});

it('only groups that are sent to cities cost food', () => {
  ManageBasis.PropertySLogic = PropertySLogic.inst;
  push(record(1));
  // The field map is opened again after the city, because the rows could still show the cost from
  // the time before.
  const costs = [AutoState.RMAP, AutoState.CITY, AutoState.RMAP].map((autoType) => {
    open(Idx.FORCE_AUTO_SEND, { autoType });
    return childAt(rowOf(viewOf(Idx.FORCE_AUTO_SEND), 'lst_team', 1), 'lab_cost').visible;
  });
  expect(costs).toEqual([false, true, false]);
});

/** Puts the group in row `at` into the first slot of an automatic dispatch. */
const callTeam = (view: ReturnType<typeof viewOf>, at: number) => {
  rowOf(view, 'lst_force', 0).getChild('btn_click').dispatch('click');
  world.advance(50);
  const teams = viewOf(Idx.FORCE_AUTO_SEND);
  rowOf(teams, 'lst_team', at).dispatch('click');
  // Confirms the selection, which puts the group into the slot of `view`.
  childAt(teams, 'btn_resurrection').dispatch('click');
  world.advance(50);
};

it('a team that the player has sent by hand is recalled when he removes it from the automatic dispatch', () => {
  vi.spyOn(PropertySLogic.inst, 'getTotalAttr').mockReturnValue(3);
  Object.assign(ManageBasis, { PropertySLogic: PropertySLogic.inst, CrossServerLogic: CrossServerLogic.inst });
  CharData.RMapStatus = true;
  // Group 1 is on the field map although no automatic dispatch has sent it, and group 2 is idle.
  push(record(1, { state: HeroState.RMAP }), record(2));
  open(Idx.FORCE_AUTO_RMap);
  const view = viewOf(Idx.FORCE_AUTO_RMap);
  // Each group is put into the slot and removed again, so the slot is free for the next one.
  for (const row of [1, 2]) {
    callTeam(view, row);
    childAt(rowOf(view, 'lst_force', 0), 'btn_delete').dispatch('click');
  }
  // Removing group 2 sends nothing, because it never set out. For group 1 one recall is enough.
  expect(sent).toEqual([[API.ProtoGroups_GroupsRecallQHMarchReq, { groupUids: [1], type: 1 }]]);
});

it('a team that is removed from one city keeps its other cities when the player starts others there', () => {
  const goals = { fireSet: 0, havePlayerSet: 0, playerMinSet: 0, cityIds: [CITY, 5] };
  // Group 1 already has automatic orders for two cities, this one and city 5.
  push(record(1, { groupSet: { num: 60, maxnum: 60, autoState: AutoState.CITY, citySet: goals } }), record(2));
  open(Idx.FORCE_AUTO_CITY, { optionalCityId: CITY });
  const view = viewOf(Idx.FORCE_AUTO_CITY);
  // The window was opened for a certain city, so the player can neither choose another one nor tap
  // the city in the list.
  expect([childAt(view, 'btn_selectCity').enabled, rowOf(view, 'lst_city', 0).touchable]).toEqual([false, false]);
  childAt(view, 'btn_start').dispatch('click');
  world.advance(50);
  expect(
    [isShown(Idx.COMMON_MESSAGEBOX), sent.length],
    'the team would leave its other cities, so a question opens first',
  ).toEqual([true, 0]);
  PanelManage.inst.hidePanel(Idx.COMMON_MESSAGEBOX);
  // Group 1 leaves the slot and group 2 takes it. The start must now send two different orders, as
  // the groups no longer share the same cities.
  childAt(rowOf(view, 'lst_force', 0), 'btn_delete').dispatch('click');
  callTeam(view, 1);
  childAt(view, 'btn_start').dispatch('click');
  const orders = sent.map(([, body]) => body as { groupUids: number[]; delGroupUids: number[]; groupSet: object });
  // Group 1 is not in `delGroupUids`, because it is not taken out of the automatic war altogether:
  // it gets a new order with city 5 alone.
  expect(orders.map(({ groupUids, delGroupUids }) => [groupUids, delGroupUids])).toEqual([
    [[1], []],
    [[2], []],
  ]);
  expect(orders.map(({ groupSet }) => groupSet)).toMatchObject([
    { citySet: { cityIds: [5] } },
    { citySet: { cityIds: [CITY] } },
  ]);
});

it('asks before a team gives up its other cities for this one', () => {
  // The group has orders for city 5 only, so sending it to `CITY` would replace them.
  const groupSet = { num: 60, maxnum: 60, autoState: AutoState.CITY, citySet: { cityIds: [5] } };
  push(record(1, { groupSet }), record(2));
  open(Idx.FORCE_AUTO_CITY, { optionalCityId: CITY });
  const view = viewOf(Idx.FORCE_AUTO_CITY);
  // Row 2 has group 1, because the idle group 2 comes first.
  callTeam(view, 2);
  childAt(view, 'btn_start').dispatch('click');
  world.advance(50);
  // Nothing may be sent before the player has answered the question.
  expect([isShown(Idx.COMMON_MESSAGEBOX), sent.length]).toEqual([true, 0]);
});

it('a tap on a group opens its card, and a tap on a fighting group both cards with their full strength', () => {
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(new CityCellData());
  // Wolf stands alone. Bear and Boar are opponents on neighbouring grids, 6 and 7, of the same
  // line. Bear has no health left, yet its card must show 70, the strength of the whole group.
  const groups = [
    '1,1001:1001:101,Wolf,50,50,0,3,0,0,1,0,0,9,3000,0,0,',
    '2,1002:1002:101,Bear,70,0,1,6,1,0,1,0,0,9,3000,0,0,',
    '3,1003:1003:101,Boar,60,40,1,7,1,1,1,0,0,8,3000,0,0,',
  ].map((text) => CityWarGroupData.of(text));
  const cityData = Object.assign(new CityWarData(), { cityId: CITY, groupDataArr: groups });
  CityWarLogic.cityWarData = cityData;
  open(Idx.CITY_WAR_DLG, { cityData });
  // Each window with the cards that it contains: one for a single group, two for a duel.
  const cards = { [Idx.CITY_WAR_GROUPINFO]: ['com_group'], [Idx.CITY_WAR_BATTLE]: ['com_group1', 'com_group2'] };
  const tapOn = (uid: number) => {
    // Turns a point slightly above the group's origin into a position on the stage, so that a real
    // click hits the figure.
    const { x, y } = stage.root.toLocal({ x: 0, y: -10 }, CityWarDialog.inst!.getGroupDis(uid)!);
    world.click(x, y);
    world.advance(1000);
    // Reads whichever window has opened and closes it again, so that it does not cover the group
    // for the next tap. A window that is not shown adds nothing to the result.
    return Object.entries(cards).flatMap(([panel, names]) => {
      if (!isShown(Number(panel))) return [];
      const view = viewOf(Number(panel));
      const read = names.map((card) =>
        ['text_name', 'com_power/text_power'].map((name) => childAt(view, `${card}/${name}`).text).join(' '),
      );
      PanelManage.inst.hidePanel(Number(panel));
      return read;
    });
  };
  // The attacker's card comes first, although the tap was on the defender.
  expect([1, 3].map(tapOn)).toEqual([['Wolf 50'], ['Bear 70', 'Boar 60']]);
  PanelManage.inst.hidePanel(Idx.CITY_WAR_DLG);
});

it('the selected city stays selected when another city leaves the list', () => {
  // Replaces the list of cities that call for help and announces the change. The event is needed
  // because an open window does not look at the list by itself.
  const calls = (...ids: number[]) => {
    const cities = ids.map((m_nCityID) => Object.assign(new CityCellData(), { m_nCityID, m_nFire: 1 }));
    vi.spyOn(CityData.inst, 'isNoIgnoreFire').mockReturnValue([cities, [], []]);
    GameEventManager.event(GameEventType.CITY_UPDATE_ALL);
    world.advance(50);
  };
  calls(4, 5, 6);
  open(Idx.COMMON_CONVERGE);
  rowOf(viewOf(Idx.COMMON_CONVERGE), 'lst_tab', 1).dispatch('click');
  // The city of the latest request for armies, which shows what the window has selected.
  const asked = () => {
    world.advance(50);
    return sent.findLast(([code]) => code === API.ProtoCityWar_CityWarArmyListReq)?.[1];
  };
  const about = asked();
  // City 5 moves from row 1 to row 0. A window that remembered only the row would now ask about
  // city 6.
  calls(5, 6);
  expect([about, asked()]).toEqual([{ cityId: 5 }, { cityId: 5 }]);
});

it('a group that automatic orders have moved is no longer shown waiting at the city', () => {
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(new CityCellData());
  push(record(1, { battleUid: 55 }));
  const cityData = (CityWarLogic.cityWarData = Object.assign(new CityWarData(), { cityId: CITY }));
  // The waiting entry has the id 55, the `battleUid` of group 1. This is how the line and the
  // group belong together.
  cityData.addWaitLine(Side.DEFENCE, 0, 55, '1007:1');
  open(Idx.CITY_WAR_DLG, { cityData });
  const line = cityData.defLines[0];
  // A copy is needed because the update changes `line` itself. The array is replaced by its
  // length, since a copied reference would show the later content.
  const before = { ...line, myGroup: line.myGroup.length };
  // The same group without a `battleUid`: it is no longer at any city, so its entry and the icon
  // must go.
  push(record(1));
  expect([before, line]).toMatchObject([
    { icon: '1007', myGroup: 1 },
    { icon: '', myGroup: [] },
  ]);
  PanelManage.inst.hidePanel(Idx.CITY_WAR_DLG);
});

it('windows that were opened from a war close when it ends', () => {
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(new CityCellData());
  const cityData = (CityWarLogic.cityWarData = Object.assign(new CityWarData(), { cityId: CITY }));
  open(Idx.CITY_WAR_DLG, { cityData });
  CityWarDialog.inst!.onClickRecommend();
  world.advance(50);
  const shown = () => [Idx.RECOMMEND_WND, Idx.CITY_WAR_RESULT].map((id) => isShown(id));
  expect(shown()).toEqual([true, false]);
  // An empty message is enough to end the war that is open.
  CityWarLogic.broadWarEndResp(decode('ProtoCityWar.CityWarBroadWarEndResp', new Uint8Array()));
  world.advance(50);
  expect(shown()).toEqual([false, true]);
  PanelManage.inst.hidePanel(Idx.CITY_WAR_RESULT);
});

it('a link to another war closes the windows of the old one; closing the old result leaves the new war open', () => {
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(new CityCellData());
  // Enters a war and delivers the reply. The result is whether the window for sending groups was
  // still open before the reply came, which shows that a change of city closes it right away.
  const enter = (cityId: number) => {
    CityWarLogic.cityWarEnter(cityId);
    const isDispatchOpen = isShown(Idx.COMMON_GROUP_DISPATCH);
    const reply = Object.assign(decode('ProtoCityWar.CityWarEnterResp', new Uint8Array()), { cityId });
    CityWarLogic.enterResp(reply);
    world.advance(50);
    return isDispatchOpen;
  };
  enter(CITY);
  CityWarDialog.inst!.orders.getAvailableHeroInfo();
  world.advance(50);
  // The order matters, as each call of `enter` changes what is open. Entering the same city again
  // keeps the window for sending groups; entering the next city closes it.
  expect([isShown(Idx.COMMON_GROUP_DISPATCH), enter(CITY), enter(CITY + 1)]).toEqual([true, true, false]);
  // The result belongs to a war that is over. Closing it must not close the scene, which shows
  // another city by now.
  open(Idx.CITY_WAR_RESULT, { data: { result: 1 } });
  PanelManage.inst.hidePanel(Idx.CITY_WAR_RESULT);
  expect([isShown(Idx.CITY_WAR_DLG), CityWarDialog.inst!.cityId]).toEqual([true, CITY + 1]);
  PanelManage.inst.hidePanel(Idx.CITY_WAR_DLG);
});

it.each([
  ['at peace', CityState.PEACE, false],
  ['that is attacked again', CityState.FOUGHT_FOR, true],
])('a war that was reloaded below its result closes with it, but not at a city %s', (_what, m_nState, stays) => {
  const city = Object.assign(new CityCellData(), { m_nState: CityState.FOUGHT_FOR });
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
  const cityData = (CityWarLogic.cityWarData = Object.assign(new CityWarData(), { cityId: CITY }));
  open(Idx.CITY_WAR_DLG, { cityData });
  CityWarLogic.broadWarEndResp(decode('ProtoCityWar.CityWarBroadWarEndResp', new Uint8Array()));
  world.advance(50);
  // The state changes after the end of the war and before the reply, so the reloaded war finds the
  // city at peace or already attacked again.
  city.m_nState = m_nState;
  const reply = decode('ProtoCityWar.CityWarEnterResp', new Uint8Array());
  CityWarLogic.enterResp(Object.assign(reply, { cityId: CITY }));
  // The result lies above the war, and closing it decides whether the scene below stays: only
  // while the city is being fought for.
  PanelManage.inst.hidePanel(Idx.CITY_WAR_RESULT);
  expect(isShown(Idx.CITY_WAR_DLG)).toBe(stays);
  PanelManage.inst.hidePanel(Idx.CITY_WAR_DLG);
});

it('a reloaded war stays below the window that covers it', () => {
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(new CityCellData());
  const cityData = (CityWarLogic.cityWarData = Object.assign(new CityWarData(), { cityId: CITY }));
  // With `isPanelBack` the window asks the server for the war again. The context of this request
  // is needed for the reply below.
  open(Idx.CITY_WAR_DLG, { cityData, isPanelBack: true });
  const asked = vi.mocked(Requests.send).mock.calls.findLast(([code]) => code === API.ProtoCityWar_CityWarEnterReq);
  Requests.answered = asked![2]!.context;
  // The player opens another window while the reply is still on its way.
  open(Idx.FORCE_MAIN);
  const reply = decode('ProtoCityWar.CityWarEnterResp', new Uint8Array());
  CityWarLogic.enterResp(Object.assign(reply, { cityId: CITY }));
  Requests.answered = undefined;
  world.advance(50);
  // `visible` is checked instead of `isShown`, because both windows exist and the question is
  // which one can be seen.
  expect([Idx.FORCE_MAIN, Idx.CITY_WAR_DLG].map((id) => PanelManage.inst.getPanelById(id)!.visible)).toEqual([
    true,
    false,
  ]);
  PanelManage.inst.hidePanel(Idx.FORCE_MAIN);
  // The war is closed last, as it becomes visible again when the window above it is gone.
  PanelManage.inst.hidePanel(Idx.CITY_WAR_DLG);
});

it('calls the legion to a war only after the server has accepted the group', () => {
  // Replaced by an empty function, so the calls are counted and no real one goes out.
  const call = vi.spyOn(LegionLogic, 'sendFire').mockImplementation(() => {});
  CityWarLogic.cityWarData = null;
  push(record(1));
  // Each run counts the calls twice, before and after the reply. Even with `rallies` the first
  // number must be 0, because the server could still refuse the group.
  const calls = [true, false].map((rallies) => {
    call.mockClear();
    CityWarLogic.dispatchGroup(Side.ATTACK, '', 1, rallies);
    const before = call.mock.calls.length;
    // The wish to call the legion travels in the context of the request, so the reply has to be
    // handled with this context.
    Requests.answered = vi.mocked(Requests.send).mock.lastCall![2]!.context;
    const reply = decode('ProtoCityWar.CityWarDispatchGroupResp', new Uint8Array());
    CityWarLogic.dispatchGroupResp(Object.assign(reply, { cityId: CITY }));
    Requests.answered = undefined;
    return [before, call.mock.calls.length];
  });
  expect(calls).toEqual([
    [0, 1],
    [0, 0],
  ]);
});

it('shows the result of a war from the player’s side, and only if he took part', () => {
  const city = Object.assign(new CityCellData(), { m_nMyType: Side.ATTACK });
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
  vi.spyOn(CityData, 'isNormalCity').mockReturnValue(true);
  CityWarLogic.cityWarData = Object.assign(new CityWarData(), { myType: Side.ATTACK, cityName: 'Millbrook' });
  // Ends the war with the given result and returns the two texts of the result window, or false if
  // it did not open. The window is closed again, so that each call starts without it.
  const end = (result: number) => {
    CityWarLogic.broadWarEndResp(
      Object.assign(decode('ProtoCityWar.CityWarBroadWarEndResp', new Uint8Array()), { result }),
    );
    world.advance(50);
    const view = isShown(Idx.CITY_WAR_RESULT) && viewOf(Idx.CITY_WAR_RESULT);
    const texts = view && [childAt(view, 'txt_outcome').text, childAt(view, 'txt_resultd').text];
    PanelManage.inst.hidePanel(Idx.CITY_WAR_RESULT);
    return texts;
  };
  expect(end(0)).toEqual(['Defeat', 'Millbrook has held out.']);
  // The player's legion has taken the city after the war, and his group stays there as a defender.
  city.m_nMyType = Side.DEFENCE;
  // The same result reads differently now: the city's record says that the player defends, and
  // this counts more than the `myType` of the war, which is still attack.
  expect(end(0)).toEqual(['The City Stands', 'Millbrook has held out.']);
  city.m_nMyType = Side.NONE;
  // Without a side in the city's record the player took no part, so no window opens.
  expect(end(0)).toBe(false);
  // The update of the city's state can arrive before the result of the war.
  CityWarLogic.receiveLogin();
  const reply = decode('ProtoCityWar.CityWarEnterResp', new Uint8Array());
  city.m_nState = CityState.FOUGHT_FOR;
  CityWarLogic.enterResp(Object.assign(reply, { cityId: CITY, myType: Side.ATTACK }));
  // Imitates an update of the city: the new state and the player's side are stored first, then the
  // event announces them.
  const receiveState = (m_nState: CityState, m_nMyType: Side) => {
    Object.assign(city, { m_nState, m_nMyType });
    GameEventManager.event(GameEventType.CITY_UPDATE, [CITY]);
  };
  // This update clears the player's side before the result arrives. The client must remember that
  // he attacked, or the window would stay closed.
  receiveState(CityState.PEACE, Side.NONE);
  expect(end(0)).toEqual(['Defeat', expect.any(String)]);
  // The player's own attack began the war. The first update of the city that the client receives is already the end of
  // the war.
  CityWarLogic.enterResp(Object.assign(reply, { myType: Side.NONE }));
  const sent = decode('ProtoCityWar.CityWarDispatchGroupResp', new Uint8Array());
  // `patchType` is the only sign of the player's side here, as the reply on entering named none.
  CityWarLogic.dispatchGroupResp(Object.assign(sent, { cityId: CITY, patchType: Side.ATTACK }));
  receiveState(CityState.PEACE, Side.NONE);
  expect(end(0)).toEqual(['Defeat', expect.any(String)]);
  // The player's group has joined the war while its scene was closed.
  CityWarLogic.enterResp(reply);
  PanelManage.inst.hidePanel(Idx.CITY_WAR_DLG);
  // The scene is closed, so the side can be learned only from this update, and it must be kept
  // when the next one clears it.
  receiveState(CityState.FOUGHT_FOR, Side.ATTACK);
  receiveState(CityState.PEACE, Side.NONE);
  expect(end(0)).toEqual(['Defeat', expect.any(String)]);
});
