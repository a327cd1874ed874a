/*
 * Checks `canBeat`, `fightStage` and `currentStage` on hand-built activities. The first test
 * replaces the panel manager with one that records the panels shown, then tries the same stage
 * before and after the activity's status changes to running. The second passes its stages
 * directly, so no template table is read.
 */
import { expect, it, vi } from 'vitest';
import { ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from '../../activity/ActivityInfo';
import { CLAIMABLE } from '../../activity/ActivityItemInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { CharData } from '../../player/CharData';
import { canBeat, currentStage, fightStage, HERO_CHALLENGES, type LadderRow, SINGLE_BATTLES } from './heroLadder';
import { partOf } from '../../core/testing/partOf';

const NOW = 1_000_000;

it('opens the team window only while the ladder is running; before that says when it starts', () => {
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(NOW);
  CharData.TotalPower = 100;
  ManageBasis.CharData = CharData;
  const opened: [number, string | undefined][] = [];
  ManageBasis.PanelManage = {
    showPanel: (id: number, record: { des?: string }) => opened.push([id, record.des]),
    getPanelUIParam: () => ({}),
  } as never;
  const activity = Object.assign(new ActivityInfo(), {
    activityId: 90,
    startTime: NOW + 624,
    showTime: NOW - 1,
    status: STATUS_WAITING,
    temActivityPlan: {},
    temActivityDefine: {},
  });
  ActivityLogic.inst.m_mapAcivity.set(90, activity);
  const row = { id: 101, powershow: 10, ban: '' } as LadderRow;
  // Array elements are evaluated from left to right, so `pop` sees the window that `fightStage`
  // has just opened. The filter drops the `undefined` that `fightStage` returns.
  const tried = () =>
    [canBeat(activity, row), fightStage(activity, row), opened.pop()].filter((one) => one !== undefined);
  // The start is 624 seconds away, which the message shows as 10:24.
  expect(tried()).toEqual([false, [PanelManageIdx.COMMON_PROMPT_TEXT, expect.stringContaining('10:24')]]);
  activity.status = STATUS_RUNNING;
  expect(tried()).toEqual([true, [PanelManageIdx.HERO_TEAM_WND, undefined]]);
});

it.each([
  [HERO_CHALLENGES, 1],
  [SINGLE_BATTLES, 2],
])('a stage with an unclaimed reward counts as won only in some kinds of ladders: $type', ({ type }, stage) => {
  const activity = Object.assign(new ActivityInfo(), { temActivityDefine: { type } });
  // Stage 102 has no item and counts as waiting, so it is current once 101 counts as won.
  activity.mapItem.set(101, partOf({ status: CLAIMABLE }));
  expect(currentStage(activity, [{ id: 101 }, { id: 102 }] as LadderRow[])).toBe(stage);
});
