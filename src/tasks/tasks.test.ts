/*
 * Tests the task logic and the task dialog together in a headless world with small tables. Server
 * messages are imitated by calling the `recv` functions directly, and the checks then look at the
 * stored tasks, the drawn rows or the recorded calls. `TaskLogic`, the panels and the recording
 * arrays are shared by all tests, so `beforeEach` resets them. The player is at level 10
 * throughout, and many expected results depend on that.
 */
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { catchRequests, connection, sent } from '../core/testing/sentRequests';
import { TemplateReader } from '../core/TemplateReader';
import { ItemId } from '../core/testing/ids';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import { decode, Proto, type Reply } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import {
  childAt,
  isShown,
  loadPanelCode,
  pageOf,
  rowOf,
  startPanels,
  table,
  viewOf,
} from '../ui/framework/testing/panels';
import * as rewards from '../ui/widgets/showRewards';
import '../ui/widgets/register';
import { recvCityWarorBattleInfo, isShowRedDot_CityWar, recvCityorBattleReward } from './dailyKills';
import { listedKillRows, type KillRow } from './killTasks';
import './register';
import { TASK_TYPE } from './TASK_TYPE';
import { TaskDlgData } from './TaskDlgData';
import { wantedTab } from './Task';
import { TaskLogic } from './TaskLogic';
import { boxReward } from './taskRules';
import { hasNothingToClaim } from './tutorial/targetKinds';
import '../player/testing/player';

const { API } = Proto;
/**
 * Ids of features that count as closed. While it is empty, every feature is open.
 */
const closed = new Set<number>();
const reports: unknown[][] = [];
const shown: unknown[] = [];
const player = { lv: 10 };
let world: World;

/**
 * Decoding zero bytes gives a message with default values, so only the fields that matter here are
 * set. Status 0 gives progress 2 of 5; any other status gives 5 of 5.
 */
const record = (mId: number, status: number, bindIds = [mId]) => ({
  ...decode('ProtoMission.MissionData', new Uint8Array()),
  mId,
  status,
  progress: BigInt(status ? 5 : 2),
  totalProgress: 5n,
  bindIds,
});
const byId = (records: ReturnType<typeof record>[]) => ({
  missionData: Object.fromEntries(records.map((one) => [one.mId, one])),
});
/**
 * Kind 1 holds the daily tasks and kind 2 the achievements. Kind 9 always brings a claimable task
 * 1, which must not count as a daily one. `more` is spread last, so it can replace any field.
 */
const receiveTasks = (
  daily: ReturnType<typeof record>[],
  achievements: ReturnType<typeof record>[] = [],
  more: Partial<Reply<'ProtoMission_MissionGetAllMissionInfoReq'>> = {},
) =>
  TaskLogic.recvGetInfo({
    ...decode('ProtoMission.MissionGetAllMissionInfoResp', new Uint8Array()),
    allMissionData: { 1: byId(daily), 2: byId(achievements), 9: byId([record(1, 1)]) },
    ...more,
  });
/**
 * Works only while the dialog is open, and takes the first child as the current page.
 */
const shownPage = () => {
  const page = childAt(viewOf(Idx.TASK_DLG), 'com_page').children[0] as ReturnType<typeof viewOf>;
  return page.children[0] as ReturnType<typeof viewOf>;
};
/**
 * Ids in stored order, which can differ from the order of the rows on screen.
 */
const ids = (kind: number) => TaskLogic.m_mapTask[kind].map(({ nID }) => nID);

beforeAll(async () => {
  await loadPanelCode();
  // Names the columns. The values in `row` must follow the same order.
  const key = 'id type openlv name desc times icon rewards sort pl_id pl_param';
  const row = (id: number, type = 3, openlv = '', sort = 1, link = '') => [
    id,
    type,
    openlv,
    `Task ${id}`,
    'Do {s1}',
    '5',
    'sun',
    `3:${ItemId.GOLD}:5,3:${ItemId.EXPERIENCE}:100`,
    sort,
    link,
    '',
  ];
  // `num` is the score that a goal needs, and `lv` the player level from which it counts.
  const kills = (id: number, num: number, lv: number) => [
    id,
    `Goal ${id}`,
    '',
    num,
    lv,
    'sun',
    `3:${ItemId.EXPERIENCE}:50,3:${ItemId.GOLD}:1`,
    '',
    '',
  ];
  // Mission 4 needs level 50, so it is stored but not listed at level 10. `with(5, '3,7')`
  // replaces the `times` column of the second war-order task.
  world = startPanels(
    {
      Mission: table(key, row(1), row(2, 3, '', 0, `-1:${Idx.COMMON_ACHIEVE}`), row(3, 13), row(4, 3, 'lv:50')),
      Achieve: table(`${key} class`, [...row(11), 1], [...row(12), 1], [...row(13), ''], [...row(14), 0]),
      WarOrderMission_1: table(key, row(1, 8), row(2, 8).with(5, '3,7')),
      MissionBox: table('id condition', [1, 20], [2, 40]),
      FactionKillReward: table(
        'id name desc num lv icon reward pl_id pl_param',
        kills(101, 10, 1),
        kills(102, 20, 1),
        kills(103, 30, 20),
        kills(104, 40, 30),
      ),
    },
    player,
  );
  Object.assign(ManageBasis, {
    DataStatistics: {
      OpenPanel: () => {},
      ClosePanel: () => {},
      TaskUpload: (...report: unknown[]) => reports.push(report),
    },
  });
  vi.spyOn(ManageBasis.CharData as { lv: number }, 'lv', 'get').mockImplementation(() => player.lv);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockImplementation((id) => !closed.has(Number(id)));
  catchRequests();
  // `void` drops the new length that `push` returns, so the mock returns nothing.
  vi.spyOn(rewards, 'showRewards').mockImplementation((text) => void shown.push(text));
});

beforeEach(() => {
  PanelManage.inst.hideAll();
  TaskLogic.clearData();
  closed.clear();
  // Emptied in place, because the mocks keep writing to these same arrays.
  for (const list of [sent, reports, shown]) list.length = 0;
});

it('ignores tasks without a table row; a push adds new tasks and announces completed ones', () => {
  receiveTasks([record(1, 0), record(99, 1)]);
  expect([ids(1), ids(2)]).toEqual([[1], []]);
  TaskLogic.recvUpdate({ ...record(1, 1), type: 1 });
  TaskLogic.recvUpdate({ ...record(2, 1), type: 1 });
  // There is one report, for task 1, which went from open to completed. Task 2 was already
  // completed when it was added.
  expect([ids(1), isShown(Idx.COMMON_ACHIEVE), reports]).toEqual([[1, 2], true, [['每日任务', 1, '完成任务']]]);
});

it('the tutorial points at a daily task only when one can be claimed', () => {
  const lesson = TemplateReader.getTemplateById(TemplateReader.GUIDE, 403)!.param;
  // The three cases are no task, an open task and a claimable one.
  const isPassedOver = [[], [record(1, 0)], [record(1, 1)]].map((daily) => {
    receiveTasks(daily);
    return hasNothingToClaim(lesson);
  });
  expect(isPassedOver).toEqual([true, true, false]);
});

it('shows the rewards of each box once, for the highest level that the player has reached', () => {
  // 50 points reach both boxes (20 and 40), and only box 20 is taken, so the red dot shows. At
  // level 10 the rewards from level 9 apply, and box 40 is the second one: "d".
  receiveTasks([], [], {
    activeNum: 50,
    activeReward: '20',
    tempActiveRewards: { 1: { rewards: ['a', 'b'] }, 9: { rewards: ['c', 'd'] }, 20: { rewards: ['e', 'f'] } },
  });
  expect(TaskLogic.isShowRedDot_Daily()).toBe(true);
  TaskLogic.recvActiveReward({ activeReward: '20,40' });
  // The same message again must not show the reward twice.
  TaskLogic.recvActiveReward({ activeReward: '20,40' });
  // With rewards only from level 20, no level is reached: `Math.max()` gives -Infinity, the lookup
  // finds nothing, and the result is empty.
  expect([shown, TaskLogic.isShowRedDot_Daily(), boxReward(new Map([[20, ['e']]]), 0, 10)]).toEqual([['d'], false, '']);
});

it('adds up the rewards of achievements that are claimed together and removes them at once', () => {
  receiveTasks([], [record(11, 1, [11, 12]), record(13, 1), record(14, 1)]);
  expect([TaskLogic.isShowRedDot_Achievement(), TaskLogic.isShowRedDot_Achievement(0)]).toEqual([true, false]);
  // Achievement 11 also stands for 12 through `bindIds`. With 13, that makes three rewards: 3 × 5
  // = 15 gold and 3 × 100 = 300 experience.
  TaskLogic.recvReward({ mtype: 2, mId: [11, 13], getall: 1, activeNum: 0 });
  expect([shown, ids(2)]).toEqual([[[`3:${ItemId.GOLD}:15`, `3:${ItemId.EXPERIENCE}:300`]], [14]]);
});

it('rewards kills only from the level of a goal, and resets them when a new day begins', () => {
  const day = { rank: 0, warScore: 35, qhScore: 0, warIndex: '', qhIndex: '' };
  recvCityWarorBattleInfo({ dayMiss: day });
  // A score of 35 is enough for goals 101, 102 and 103, but 103 needs level 20. The two that
  // remain give 2 × 50 = 100 experience.
  expect(reports.map(([, id]) => id)).toEqual([101, 102]);
  expect([isShowRedDot_CityWar(), TaskLogic.getTaskCityExp(), TaskLogic.getCityOrBattleFiled()]).toEqual([
    true,
    100,
    false,
  ]);
  for (const index of [101, 102]) recvCityorBattleReward({ type: 1, index });
  expect([isShowRedDot_CityWar(), TaskLogic.getTaskCityExp()]).toEqual([false, 0]);
  TaskLogic.receiveLogin();
  GameEventManager.event(GameEventType.EVERY_DAY_RESET);
  // `at(-1)` checks only the last request, so earlier ones don't matter.
  expect([TaskLogic.m_cityWarorBattleTask.citywarScore, TaskLogic.getCityOrBattleFiled(), sent.at(-1)?.[0]]).toEqual([
    0,
    true,
    API.ProtoMission_MissionGetAllMissionInfoReq,
  ]);
});

// With score 0, goals 1 and 2 are not reached, 3 is the next locked one, and 4 is left out. With
// score 25, goal 2 is claimable and comes first, while the claimed goal 1 moves to the end.
it.each([
  [0, [], [1, 2, 3]],
  [25, [1], [2, 3, 1]],
])(
  'lists goals for kills as claimable, not reached, claimed, with only the next locked one (score %i)',
  (score, taken, order) => {
    const rows = [
      [1, 10, 1],
      [2, 20, 1],
      [3, 30, 20],
      [4, 40, 30],
    ].map(([id, num, lv]) => ({ id, num, lv }) as KillRow);
    expect(listedKillRows(rows, score, taken, 10).map(({ id }) => id)).toEqual(order);
  },
);

it('opens the requested tab, or the last one when the player returns', () => {
  const asked = (fields: Partial<TaskDlgData>) =>
    wantedTab(Object.assign(new TaskDlgData(), fields), TASK_TYPE.RMAPWAR);
  // `tab` counts from 1 and the result from 0, so 3 becomes 2. `taskType` wins over `tab`, and
  // `isPanelBack` brings back the last tab, here 3.
  expect([
    wantedTab(null, 3),
    asked({}),
    asked({ tab: 3 }),
    asked({ taskType: TASK_TYPE.WARORDER, tab: 1 }),
    asked({ isPanelBack: true, tab: 1 }),
  ]).toEqual([0, 0, 2, 5, 3]);
  closed.add(FunctionManageIdx.RMAP);
  const tab = () => childAt<UiList>(viewOf(Idx.TASK_DLG), 'lst_fun').selectedIndex;
  openPanel(Idx.TASK_DLG, { tab: 3 });
  expect(tab()).toBe(2);
  PanelManage.inst.hidePanel(Idx.TASK_DLG);
  // Tab 4 is the battlefield, which is closed now, so the dialog falls back to the first tab.
  openPanel(Idx.TASK_DLG, { tab: 4 });
  expect(tab()).toBe(0);
});

it('shows the daily tasks when the open tab is no longer available', () => {
  openPanel(Idx.TASK_DLG, { tab: 4 });
  const tabs = childAt<UiList>(viewOf(Idx.TASK_DLG), 'lst_fun');
  const before = [tabs.selectedIndex, tabs.numItems];
  closed.add(FunctionManageIdx.RMAP);
  // The open dialog checks its tabs again on this event: four become three, and the selection
  // returns to the first.
  GameEventManager.event(GameEventType.TASK_UPDATE);
  expect([before, [tabs.selectedIndex, tabs.numItems]]).toEqual([
    [3, 4],
    [0, 3],
  ]);
});

it('a claimed daily task leaves the list after it was shown as claimed', () => {
  receiveTasks([record(1, 0), record(2, 0), record(3, 1), record(4, 1)]);
  openPanel(Idx.TASK_DLG);
  const view = shownPage();
  const names = () =>
    Array.from(
      { length: childAt<UiList>(view, 'lst_content').numItems },
      (_, i) => childAt(rowOf(view, 'lst_content', i), 'text_name').text,
    );
  // Task 3 is claimable and comes first. Task 2 has the lower `sort` value and precedes task 1.
  // Task 4 is hidden by its level.
  expect(names()).toEqual(['Task 3', 'Task 2', 'Task 1']);
  childAt(rowOf(view, 'lst_content', 0), 'btn_ok').dispatch('click');
  expect(sent).toEqual([[API.ProtoMission_MissionAcqMissionRewardReq, { mtype: 1, mId: [3], getall: 0 }]]);
  TaskLogic.recvReward({ mtype: 1, mId: [3], getall: 0, activeNum: 20 });
  // The row stays at first, so that the player sees it as claimed; 100 ms later it is gone.
  expect(names()[0]).toBe('Task 3');
  world.advance(100);
  // Task 4 is still stored although it is not listed. The 20 points from the reply reach the first
  // box.
  expect([names(), ids(1), pageOf(childAt(view, 'com_activity/com_box_0'), 'c_fun')]).toEqual([
    ['Task 2', 'Task 1'],
    [1, 2, 4],
    1,
  ]);
});

it('a war-order task shows its goal, whether `times` has one value or two', () => {
  const activity = {
    getTemplateName: () => 'WarOrder_1,WarOrderMission_1',
    mapItem: new Map([1, 2].map((id) => [id, { status: 0, proc: '0', totalproc: '5' }])),
  };
  const { inst } = ActivityLogic;
  const activitySpy = vi.spyOn(inst, 'getDataByDefineID').mockReturnValue(activity as never);
  // `beforeEach` doesn't restore spies, so this one has to be removed here, also when a check
  // fails.
  onTestFinished(() => activitySpy.mockRestore());
  openPanel(Idx.TASK_DLG, { tab: 1, tab2: 1 });
  const view = shownPage();
  const goals = [0, 1].map((i) => childAt(rowOf(view, 'lst_content', i), 'text_des').text);
  // A single value is the goal itself; of "3,7", the second value is shown.
  expect(goals).toEqual(['Do 5', 'Do 7']);
});

it.each([
  [230, false],
  [700, true],
])(
  'a second press %i ms after a claim opens the panel of the next task, which is now in that row: %s',
  (wait, leads) => {
    // This test needs the real `Requests.send`. The test connection below still records what is
    // sent, and the mock returns afterwards for the other tests.
    vi.mocked(Requests.send).mockRestore();
    onTestFinished(() => catchRequests());
    Object.assign(ManageBasis, { GameSocket: connection });
    receiveTasks([record(2, 0), record(3, 1)]);
    openPanel(Idx.TASK_DLG);
    world.advance(1000);
    const button = childAt(rowOf(shownPage(), 'lst_content', 0), 'btn_ok');
    world.tap(button);
    expect(sent).toHaveLength(1);
    // Delivers the reply through `Requests`, so the pending request is completed before the second
    // tap.
    Requests._received(sent[0][0], 1, 1, () => TaskLogic.recvReward({ mtype: 1, mId: [3], getall: 0, activeNum: 20 }));
    world.advance(wait);
    // The same button now belongs to task 2, whose link opens `COMMON_ACHIEVE`. After 230 ms the
    // tap must still count as part of a double tap; after 700 ms it is a new one.
    world.tap(button);
    expect(isShown(Idx.COMMON_ACHIEVE)).toBe(leads);
  },
);
