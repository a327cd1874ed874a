/*
 * Runs the windows of the tactics without a real screen or server, and checks which pages, texts
 * and requests result from taps. A test usually puts its records into `TacticalData`, opens a
 * window, advances the simulated time and dispatches clicks on named parts. Requests end up in
 * `sent`, and a test plays the server by calling the `recv…` methods of `TacticalLogic` itself.
 * The data singletons and panels are shared by all tests. Between tests only the open panels, the
 * count of one item and the list of requests are reset, so tests that depend on records must load
 * their own.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { functionRows } from '../../core/functionTargets';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { CharData } from '../../player/CharData';
import '../../player/register';
import { decode, Proto } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { ArmyClassData } from '../troops/ArmyClassData';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import '../register';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import { stepKey } from './tacticRules';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { findStep, methodRow } from './tacticRows';

Object.assign(ManageBasis.classes, { WorldMapData });

const { API } = Proto;
const TREATISE = 20711;
const DRILL = API.ProtoTactical_TacticalUpgradeTacticalReq;
const REPLACE = API.ProtoTactical_TacticalReplaceHeroReq;

let world: World;
/**
 * How many of an item the player has, by item id. The mock of `getResValue` reads it at every
 * call, so a test can change a count while a window is open. An id without an entry counts as 0.
 */
const itemCounts: Record<number, number> = {};

const rows = (of: UiComponent, list: string, count: number) =>
  Array.from({ length: count }, (_, i) => rowOf(of, list, i));

/** A tactic with the heroes or troop types of these uids on its sites. */
function tactic(tid: number, sites: Record<number, number>, lv = 1, star = 0, exp = 0): TacticalInfo {
  // A uid of 0 makes a site that is unlocked but empty. A site that is left out of `sites` has no
  // entry at all, which the windows treat as locked. Uids are bigint in these records, hence the
  // conversion.
  const siteInfos = Object.fromEntries(
    Object.entries(sites).map(([site, uid]) => [
      site,
      { ...decode('ProtoTactical.HeroInfo', new Uint8Array()), uid: BigInt(uid) },
    ]),
  );
  // Decoding zero bytes gives a complete message with default values, so the helper only has to
  // set the fields that matter to the tests.
  return { ...decode('ProtoTactical.TacticalInfo', new Uint8Array()), tid, siteInfos, lv, star, exp };
}

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, {
    CharData,
    PropertySLogic: { getTotalAttr: () => 0 },
    TaskLogic: { getDailyCurAvailableExp: () => 0 },
  });
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[Number(id)] ?? 0);
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(50);
  catchRequests();
  // Each unit has the same number as id and uid, so the tests can use one number for both. The
  // three heroes differ only in their job.
  for (const [id, job] of [
    [1001, 1],
    [1002, 2],
    [1003, 3],
  ])
    HeroData.getHero()[id] = Object.assign(new HeroDataClass(), { id, uid: id, star: 1, potential: 3, job });
  const troops = [101, 109].map((id) => Object.assign(new ArmyClassData(), { id, uid: id, star: 1 }));
  vi.spyOn(CampData.inst, 'getActiveArmy').mockReturnValue(troops);
  // The uid may come as a bigint from the record of a site, while the troops here have plain
  // numbers. Without `Number` the strict comparison would never match.
  vi.spyOn(CampData.inst, 'getCampByUid').mockImplementation(
    (uid) => troops.find((troop) => troop.uid === Number(uid)) ?? null,
  );
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  // The test with missing items sets this count to 0, which would stop the upgrades in later
  // tests.
  itemCounts[TREATISE] = 100;
  // `sent` is an imported array that the request catcher shares, so it must be emptied in place.
  sent.length = 0;
});

const drills = () => sent.filter(([code]) => code === DRILL).length;

/**
 * Makes this the player's only unlocked tactic and opens its window. Unlocked tactics come first
 * in the list, so index 0 of type 1 (heroes) finds it. The short advance gives the window time to
 * appear before its view is read.
 */
function openTactic(info: TacticalInfo): UiComponent {
  TacticalData.inst.init({ infos: [info] });
  openPanel(Idx.TACTICAL_DETAIL, { idx: 0, type: 1 });
  world.advance(50);
  return viewOf(Idx.TACTICAL_DETAIL);
}

it('repeats upgrades until all stars are reached; the next level needs a tap of its own', () => {
  const detail = openTactic(tactic(1000, {}, 1, 1, 150));
  childAt(detail, 'btn_add').dispatch('click');
  world.advance(1250);
  // No answer from the server has been played so far, so the three requests show that the repeats
  // follow the clock and do not wait for replies.
  expect(drills()).toBe(3);
  TacticalLogic.recvTacticalUpgradeTacticalResp({ info: tactic(1000, {}, 1, 2), ratio: 1 });
  world.advance(2000);
  // The answer brings star 2. The count stays at 3 although more time passes than before, and the
  // window changes to the page with the button for the next level.
  expect([drills(), pageOf(detail, 'c_state')]).toEqual([3, 1]);
  childAt(detail, 'btn_lvup2').dispatch('click');
  expect(sent.at(-1)).toEqual([API.ProtoTactical_TacticalUpgradeTacticalLvReq, { tid: 1000 }]);
  TacticalLogic.recvTacticalUpgradeTacticalLvResp({ info: tactic(1000, {}, 2, 0) });
  expect([isShown(Idx.TACTICAL_UPGRADE), pageOf(detail, 'c_state')]).toEqual([true, 0]);
});

it('shows the progress of another tactic that is opened while the bar still moves', () => {
  // The window opens while tactic 1000 is the only unlocked one. The second record and the event
  // then give it a neighbour to which `btn_add_r` can lead.
  const detail = openTactic(tactic(1000, {}));
  TacticalData.inst.init({ infos: [tactic(1000, {}), tactic(3000, {}, 1, 0, 20)] });
  GameEventManager.eventMsg(API.ProtoTactical_TacticalGetInfoReq);
  childAt(detail, 'btn_lvup').dispatch('click');
  TacticalLogic.recvTacticalUpgradeTacticalResp({ info: tactic(1000, {}, 1, 0, 50), ratio: 1 });
  // Long enough for the bar to start towards 50, but not to finish. The switch must happen during
  // this movement.
  world.advance(100);
  childAt(detail, 'btn_add_r').dispatch('click');
  world.advance(1000);
  // 20 is the progress of tactic 3000. A movement left over from tactic 1000 would end at 50
  // instead.
  expect((childAt(detail, 'bar_exp') as UiProgressBar).value).toBe(20);
});

it.each([
  ['a tap elsewhere', (detail: UiComponent) => detail.dispatch('click'), false],
  ['missing items', () => (itemCounts[TREATISE] = 0), true],
  ['closing', () => PanelManage.inst.hidePanel(Idx.TACTICAL_DETAIL), false],
])('stops the automatic upgrades: %s', (_, end, asksForItems) => {
  const detail = openTactic(tactic(1000, {}));
  childAt(detail, 'btn_add').dispatch('click');
  // No time has passed since the tap, so the one request that is counted below was sent at once.
  // What ends the upgrades here must prevent the second one.
  end(detail);
  world.advance(2000);
  expect([drills(), isShown(Idx.COMMON_ITEM_ACCESSPOPUP)]).toEqual([1, asksForItems]);
});

function openSite(id: number, ...infos: TacticalInfo[]): UiComponent {
  TacticalData.inst.init({ infos });
  openPanel(Idx.TACTICAL_CARDCHANGE, { id });
  world.advance(50);
  return viewOf(Idx.TACTICAL_CARDCHANGE);
}

it('shows the conditions that a site has, each with its own bonus', () => {
  // This site has only a first and a third condition, so the list must have two rows.
  const lines = rows(openSite(2001, tactic(2000, { 2001: 109 })), 'lst_ban', 2);
  expect(
    lines.map((line) => [childAt(line, 'text_ban').text, childAt(line, 'text_propup').text, pageOf(line, 'c_color')]),
  ).toEqual([
    ['Guards', '+20%', 1],
    ['Grade SS', '+15%', 1],
  ]);
});

it('places a free hero at once, and asks before two heroes change places', () => {
  // Heroes 1001 and 1002 are on the sites with their own numbers, site 1003 is empty and hero 1003
  // is free.
  const record = tactic(1000, { 1001: 1001, 1002: 1002, 1003: 0 });
  let units = rows(openSite(1001, record), 'lst_hero', 2);
  expect(units.map((unit) => [childAt(unit, 'text_name').text, pageOf(unit, 'c_state')])).toEqual([
    ['Sorcha', 4],
    ['Aldric', 3],
  ]);
  childAt(units[1], 'btn_add').dispatch('click');
  // Aldric is on site 1002 and site 1001 is taken too, so this would be an exchange. Nothing may
  // be sent before the player confirms it.
  expect([sent.length, isShown(Idx.TACTICAL_CARDCHANGE_TIPS), isShown(Idx.TACTICAL_CARDCHANGE)]).toEqual([
    0,
    true,
    true,
  ]);
  const after = childAt(viewOf(Idx.TACTICAL_CARDCHANGE_TIPS), 'com_hero3/lbl_tips2');
  expect([childAt(after, 'text_dec').text, pageOf(after, 'c_state')]).toEqual(['20%', 1]);
  childAt(viewOf(Idx.TACTICAL_CARDCHANGE_TIPS), 'btn_ok').dispatch('click');
  // Sorcha is on no site, so this tap sends its request without a question, even though site 1001
  // is taken.
  childAt(units[0], 'btn_add').dispatch('click');
  units = rows(openSite(1003, record), 'lst_hero', 3);
  expect(units.map((unit) => pageOf(unit, 'c_state'))).toEqual([2, 3, 3]);
  // This hero is on another site, but site 1003 is empty. Nobody has to give up a place, so there
  // is no question. Either of the two placed heroes may be in this row, which is why the uid is
  // left open below.
  childAt(units[1], 'btn_add').dispatch('click');
  expect(sent).toEqual([
    [REPLACE, { id: 1001, heroUid: 1002 }],
    [REPLACE, { id: 1001, heroUid: 1003 }],
    [REPLACE, { id: 1003, heroUid: expect.any(Number) }],
  ]);
  expect(isShown(Idx.TACTICAL_CARDCHANGE)).toBe(false);
});

it('the link of the tactics for troops leads to their tab', () => {
  const { pl_id, pl_param } = functionRows().find(({ id }) => id === FunctionManageIdx.ARMY_TACTICAL)!;
  PanelManage.inst.Jump(pl_id, pl_param);
  // Looks for the list of types in the first child of every page. Pages without content or without
  // such a list give nothing, and `find(Boolean)` skips them.
  const types = viewOf(Idx.BAG_DLG)
    .children.map((page) => (page as UiComponent).children?.[0])
    .map((page) => (page as UiComponent | undefined)?.findChild?.('lst_type') as UiList | null | undefined)
    .find(Boolean);
  // The tabs count from 0, so index 1 is the second type, `TROOPS`.
  expect(types?.selectedIndex).toBe(1);
});

it('a link to a locked page of the player window shows the name of the page and its level', () => {
  const level = vi.spyOn(CharData, 'lv', 'get').mockReturnValue(10);
  const shows = vi.spyOn(PanelManage.inst, 'showPanel');
  const WAR_DRUM = 1;
  PanelManage.inst.Jump(`-1:${Idx.BAG_DLG}`, `idx:${WAR_DRUM}`);
  expect(shows).toHaveBeenCalledWith(
    Idx.COMMON_ITEM_ACCESSPOPUP,
    expect.objectContaining({ memo: 'Reach level 12 to unlock War Drum.' }),
    null,
    false,
    false,
  );
  shows.mockRestore();
  // Later tests rely on the level 50 from `beforeAll`, so the value is set back and the getter
  // stays mocked.
  level.mockReturnValue(50);
});

it.each([1000, 2000, 3000])('the locked tactic %i shows the values that it has right after the purchase', (tid) => {
  // `drawTactic` shows the skill of a locked tactic at `maxlv`, and that of an unlocked one at the
  // `skilllv` of its step. A new tactic 1000 has level 1 and star 0, thus the key "100010". If the
  // two values differed, the skill shown would change with the purchase.
  expect(methodRow(tid)?.maxlv).toBe(findStep(stepKey({ tid, lv: 1, star: 0 }))?.skilllv);
});

it.each([
  ['com_hero1', 1001, false],
  ['com_hero2', 1002, true],
])('asks before it unlocks a slot only when that costs gold: %s', (card, id, asks) => {
  const unlocking = [API.ProtoTactical_TacticalUnlockAssistedSiteReq, { id }];
  // The record has no sites, so both cards stand for locked ones. The first sends its request at
  // once, the second must only open the message box.
  childAt(openTactic(tactic(1000, {})), card).dispatch('click');
  expect([sent, isShown(Idx.COMMON_MESSAGEBOX)]).toEqual([asks ? [] : [unlocking], asks]);
});
