/*
 * Checks the main missions, their chapter awards, the hand that hints at them, and the missions
 * that introduce functions, mostly through real windows on a simulated stage. The tests play the
 * server: they pass replies straight to the `recv...` methods, read the client's requests from
 * `sent`, and let time pass with `world.advance`. One world serves the whole run, so windows,
 * mission data and the recorded calls are cleared before each test, and a test must first receive
 * the missions it needs. The bare state numbers are those of `MissionState`: 0 open, 1 claimable,
 * 2 claimed.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import { Proto } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, rowOf, startPanels, viewOf } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import * as rewards from '../ui/widgets/showRewards';
import { chapterState, standIndex, nextAwardIndex } from './chapterTrack';
import { FunctionMissionData } from './FunctionMissionData';
import { FunctionMissionLogic } from './FunctionMissionLogic';
import { GuideMissionLogic } from './GuideMissionLogic';
import { GuideMissionSimple } from './GuideMissionSimple';
import './register';
import { GUIDE_WEAK_TYPE } from './tutorial/GUIDE_WEAK_TYPE';
import { GuideWeak } from './tutorial/GuideWeak';
import { partOf } from '../core/testing/partOf';
import { ItemId } from '../core/testing/ids';

const { API } = Proto;
/**
 * Claims of single missions and of big chapter awards both use this request; only the `defId`
 * differs, such as 1999 for the last mission of chapter 1 and 4000 for the award of chapter 4.
 */
const CLAIM = API.ProtoMission_MissionGetGuideMissionRewardReq;
const shown: unknown[][] = [];
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.assign(ManageBasis, {
    DataStatistics: { OpenPanel: () => {}, ClosePanel: () => {}, TaskUpload: () => {} },
    SdkProcess: { UserUploadData: () => {}, sdkInterceptPanel: () => false },
  });
  catchRequests();
  // Records the arguments instead of showing the rewards. Since no reward window opens, a test
  // must itself send the event that follows its closing.
  vi.spyOn(rewards, 'showRewards').mockImplementation((...call) => void shown.push(call));
});

beforeEach(() => {
  PanelManage.inst.hideAll();
  FunctionMissionData.inst.clearData();
  GuideMissionLogic.clearData();
  // Empties both arrays in place, because the request catcher and the spy keep pushing into these
  // same arrays.
  sent.length = shown.length = 0;
});

// Main missions

/** Receives a chapter with the `states` of its ordinary missions and the state `final` of its last mission. */
function chapter(number: number, states: number[], final: number, stage = ''): void {
  const mission = (n: number, state: number) => ({ defId: 1000 * number + n, state, reachNum: 0n });
  // The list has the shape of a server reply: number 0 is the chapter itself, the ordinary
  // missions count from 1, and 999 is the last one. `stage` lists the chapters whose big award is
  // claimed, such as "1,2,3".
  GuideMissionLogic.recvGetMissionInfo({
    infos: [mission(0, 0), ...states.map((state, i) => mission(i + 1, state)), mission(999, final)],
    gp: number,
    stage,
  });
  world.advance(50);
}

// Columns: states of the ordinary missions, state of the last one, expected page, expected count.
// The total includes the last mission, so four ordinary ones give 5. The last one counts as soon
// as it is claimable: four claimed and a final state of 1 already give (5/5).
it.each([
  [[2, 1, 0, 0], 0, 0, '(1/5)'],
  [[2, 2, 2, 2], 0, 1, '(4/5)'],
  [[2, 2, 2, 2], 1, 2, '(5/5)'],
  [[2, 2, 2, 2], 2, 3, '(5/5)'],
])('the last mission of a chapter opens when the others are claimed: %j, %i', (states, final, page, count) => {
  chapter(1, states, final);
  openPanel(Idx.GUIDE_MISSION_DETAIL);
  const view = viewOf(Idx.GUIDE_MISSION_DETAIL);
  expect([pageOf(view, 'c_final'), childAt(view, 'text_title').text]).toEqual([page, `Chapter 1: Millbrook ${count}`]);
});

it('shows the next chapter after the rewards are closed; a refused claim unlocks the window', () => {
  chapter(1, [2, 2, 2, 2], 1);
  openPanel(Idx.GUIDE_MISSION_DETAIL);
  const view = viewOf(Idx.GUIDE_MISSION_DETAIL);
  const title = () => childAt(view, 'text_title').text;
  const claim = () => childAt(view, 'btn_function').dispatch('click');
  claim();
  expect(sent.at(-1)).toEqual([CLAIM, { defId: 1999 }]);
  // Without this failure the window would still wait for the reply to its claim. The changed count
  // (3/5) then proves that it follows updates again.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [CLAIM, 3, 1999]);
  chapter(1, [2, 2, 2, 0], 0);
  expect(title()).toContain('(3/5)');
  chapter(1, [2, 2, 2, 2], 1);
  claim();
  GuideMissionLogic.recvGetRewards({ rewardStr: `3:${ItemId.GOLD}:60` });
  // The next chapter arrives while the rewards are still on show. The window must keep the old
  // title, and another click must not send a claim for the new chapter.
  chapter(2, [0, 0, 0, 0, 0], 0);
  sent.length = 0;
  claim();
  expect(sent).toEqual([]);
  expect([title(), shown]).toEqual([
    'Chapter 1: Millbrook (5/5)',
    [[[`3:${ItemId.GOLD}:60`], { openType: 1, cState: 7, title: 'Chapter 1 complete!' }]],
  ]);
  // Stands for the player closing the rewards; only then may the title change. Chapter 2 has five
  // ordinary missions and the last one, hence (0/6).
  GameEventManager.event(GameEventType.COMMON_BOXANIMATION_OBTAINITEM_ONHIDE);
  world.advance(1500);
  expect(title()).toBe('Chapter 2: Thornwall (0/6)');
  // Some chapters have no rewards to show: the next chapter must appear without a reward window.
  chapter(2, [2, 2, 2, 2, 2], 1);
  claim();
  // With an empty reward text no closing event will follow, so the window must not wait for one.
  GuideMissionLogic.recvGetRewards({ rewardStr: '' });
  chapter(3, [0, 0, 0], 0);
  expect(title()).toContain('Chapter 3');
});

// Columns after the name: number of chapters, current chapter, claimed chapters, whether the
// current one is completed, then the expected states, opening index and hero's place. In the last
// row chapter 5 is completed, so 6 counts as in progress: 5 becomes claimable (2), 6 is next (3)
// and 7 lies ahead (0).
it.each([
  ['one in progress', 10, 3, [1, 2], false, [1, 1, 3, 0, 0, 0, 0, 0, 0, 0], 2, 1],
  ['two to claim', 7, 5, [1, 2], false, [1, 1, 2, 2, 3, 0, 0], 2, 2],
  ['only the claim of the last mission is missing', 7, 5, [1, 2, 3, 4], true, [1, 1, 1, 1, 2, 3, 0], 4, 4],
])('states of the chapters on the reward track: %s', (_, count, current, claimed, isDone, states, start, stand) => {
  const found = Array.from({ length: count }, (_chapter, i) => chapterState(i + 1, current, claimed, isDone));
  expect([found, nextAwardIndex(found), standIndex(found.slice(0, 5))]).toEqual([states, start, stand]);
});

// `state` is what the fourth mission has when the rewards close, and `goesOn` means that the
// player opens the window again before that. The expected pair says whether the banner and the
// window are visible.
it.each([
  ['appears after the next rewards and closes all windows', Idx.GUIDE_MISSION_REWARDS, 1, false, [true, false]],
  [
    'does not close the mission window, where the player can claim too',
    Idx.GUIDE_MISSION_DETAIL,
    1,
    false,
    [true, true],
  ],
  [
    'closes nothing if the player has opened a window meanwhile, even one that was open before',
    Idx.GUIDE_MISSION_REWARDS,
    1,
    true,
    [true, true],
  ],
  ['does not appear if the mission is claimed already', Idx.GUIDE_MISSION_REWARDS, 2, false, [false, true]],
])('the banner of a trained hero %s', (_, window, state, goesOn, expected) => {
  const strip = new GuideMissionSimple();
  chapter(2, [2, 2, 2, 0, 0], 0);
  strip.onDisplay();
  openPanel(window);
  // The mission first becomes claimable and then takes the state of the row, so a 2 means that it
  // was claimed before the banner had its turn.
  for (const now of [1, state]) {
    chapter(2, [2, 2, 2, now, 0], 0);
    strip.eventMissionUpdate();
  }
  if (goesOn) openPanel(window);
  GameEventManager.event(GameEventType.EVENT_SHOW_ACHIEVE);
  world.advance(200);
  expect([isShown(Idx.COMMON_ACHIEVE), isShown(window)]).toEqual(expected);
  strip.onHide();
});

// Ripeness matters only while the mission is open. Once it is claimable, the hand leads to the
// claim, so it appears even without a harvest.
it.each([
  ['shown while a building can be harvested', 0, true, true],
  ['hidden while no building can be harvested', 0, false, false],
  ['shown when the mission can be claimed', 1, false, true],
])('the hand that points at a harvest mission is %s', (_, state, isRipe, hasHand) => {
  Object.assign(ManageBasis.classes, { BuildData: { instance: { isHarvest: () => isRipe } } });
  const strip = new GuideMissionSimple();
  // Seven claimed missions make the eighth, the harvest mission, the current one.
  chapter(3, [2, 2, 2, 2, 2, 2, 2, state], 0);
  strip.onDisplay();
  GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
  expect(GuideWeak.inst.isWeakGuid(GUIDE_WEAK_TYPE.GUIDE_MISSION_SIMPLE)).toBe(hasHand);
  // `GuideWeak.inst` outlives the test and `beforeEach` does not reset it, so the hint is removed
  // here.
  strip.removeGuideWeak();
  strip.onHide();
});

it('awards are claimed in their order; after the fifth one the next group appears', () => {
  GuideMissionLogic.sendGetMissionInfo();
  chapter(6, [0, 0, 0, 0, 0], 0, '1,2,3');
  openPanel(Idx.GUIDE_MISSION_REWARDS);
  const view = viewOf(Idx.GUIDE_MISSION_REWARDS);
  /** Taps the lower end of the card, where its description is. */
  const touch = (place: number) => {
    // Clicks at stage coordinates instead of dispatching an event on the card, so the test also
    // covers which object receives the tap.
    const { x, y } = rowOf(view, 'list_reward', place).node.toGlobal({ x: 105, y: 202 });
    world.click(x, y);
  };
  const titles = () =>
    [0, 1, 2, 3, 4]
      .map((i) => rowOf(view, 'list_reward', i))
      .filter((item) => item.visible)
      .map((item) => childAt(item, 'text_title').text.split(' ')[1])
      .join('');
  const claims = () => sent.filter(([code]) => code === CLAIM).map(([, body]) => (body as { defId: number }).defId);
  // Chapters 4 and 5 are both claimable, as 6 is the current one, but 5 must wait for 4: this tap
  // sends nothing.
  touch(4);
  expect([titles(), claims()]).toEqual(['12345', []]);
  for (const place of [3, 4]) {
    touch(place);
    GuideMissionLogic.recvGetRewards({ rewardStr: `3:${ItemId.GOLD}:60` });
    world.advance(500);
  }
  expect(claims()).toEqual([4000, 5000]);
  world.advance(3000);
  expect(titles()).toBe('678910');
});

it('notifies the server of double speed only once, although every reply lists all missions again', () => {
  // Every row now asks for kind 75, whatever its id, and the request must carry this kind as its
  // `id`.
  const row = vi.spyOn(TemplateReader, 'getTemplateById').mockReturnValue(partOf({ param: '75:0:1' }));
  BattleConfig.PLAY_SPEED_NOW = 2;
  for (let i = 0; i < 3; i++) chapter(1, [0], 0);
  expect(sent).toEqual([[API.ProtoMission_MissionSetGuideMissionStateReq, { id: 75 }]]);
  BattleConfig.PLAY_SPEED_NOW = 1;
  row.mockRestore();
});

// Missions that introduce functions

const mission = (defId: number, funcId: number, state: number) => ({ defId, funcId, state, num: 0 });

it('groups missions by function; an update changes only the missions that it lists', () => {
  const { inst } = FunctionMissionData;
  FunctionMissionLogic.recvGetMissionInfo({
    missions: { 201: mission(201, 1021, 0), 102: mission(102, 1011, 0), 101: mission(101, 1011, 0) },
  });
  // Lists only mission 101. Mission 102 of the same function and the other function must survive,
  // and the order by id must hold although the first reply was unsorted.
  FunctionMissionLogic.recvGetMissionInfo({ missions: { 101: mission(101, 1011, 1) } });
  expect([inst.aryFunId, inst.mapMission.get(1011)!.map(({ defId, state }) => [defId, state])]).toEqual([
    [1011, 1021],
    [
      [101, 1],
      [102, 0],
    ],
  ]);
  expect([inst.isHaveRed(1011), inst.isHaveRed(1021), inst.isAllFinish(7)]).toEqual([true, false, false]);
});

it('lists claimable missions first and closes after the last claim', () => {
  openPanel(Idx.FUNCTION_MISSION_DETAIL, { funId: 20200 });
  // A function without missions has nothing to list, so its window does not open.
  expect(isShown(Idx.FUNCTION_MISSION_DETAIL)).toBe(false);
  FunctionMissionLogic.recvGetMissionInfo({ missions: { 201: mission(201, 20200, 0), 202: mission(202, 20200, 1) } });
  openPanel(Idx.FUNCTION_MISSION_DETAIL, { funId: 20200 });
  // Row 0 is mission 202: being claimable puts it before 201 despite the higher id.
  childAt(rowOf(viewOf(Idx.FUNCTION_MISSION_DETAIL), 'lst_mission', 0), 'btn_jump').dispatch('click');
  expect(sent.at(-1)).toEqual([API.ProtoMission_MissionGetFunctionMissionRewardReq, { defId: 202 }]);
  FunctionMissionLogic.recvGetRewards({ defId: 202 });
  expect([isShown(Idx.FUNCTION_MISSION_DETAIL), isShown(Idx.COMMON_ACHIEVE)]).toEqual([true, false]);
  // The reply alone marks 201 as claimed, though its last known state was open. Now nothing is
  // left, so the window gives way to the banner.
  FunctionMissionLogic.recvGetRewards({ defId: 201 });
  expect([isShown(Idx.FUNCTION_MISSION_DETAIL), isShown(Idx.COMMON_ACHIEVE)]).toEqual([false, true]);
});
