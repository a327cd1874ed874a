/*
 * Feeds replies to `recvGetInfo` and checks which of them keep or clear the claimed missions. The
 * state is shared between tests, so it is cleared before each one.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { setReporter } from '../engine/report';
import { KingMissionLogic } from './KingMissionLogic';
import { KingMissionAsk } from './kingMissionRules';
import { KingMissionPlan } from './KingMissionPlan';
import { KingMissions } from './KingMissions';

const blank = { type: 0, season: 1, serPro: 0, rank: 0, rankVal: 0, rankStr: '', rwdStr: '' };
/**
 * The cast turns off type checking, so a misspelled field would go unnoticed.
 */
const receive = (reply: object) => KingMissionLogic.recvGetInfo({ ...blank, ...reply } as never);

beforeEach(() => KingMissionLogic.clearData());

test('claimed missions are kept after an unreadable reply, and cleared by an empty one or a new season', () => {
  const reported: string[] = [];
  // `setReporter` returns the previous reporter, which is put back even if the test fails.
  const before = setReporter((message) => reported.push(message));
  onTestFinished(() => void setReporter(before));

  receive({ type: KingMissionAsk.STATE, season: 2, serPro: 70, rwdStr: '{"5":"1_2_3"}' });
  // The JSON is cut off, yet the progress of 80 must still be stored.
  receive({ type: KingMissionAsk.STATE, season: 2, serPro: 80, rwdStr: '{"5":' });
  expect([KingMissions.isReceived(5), KingMissionLogic.inst.m_data.serverProgress]).toEqual([true, 80]);
  expect(reported).toHaveLength(1);
  receive({ type: KingMissionAsk.STATE, season: 2, serPro: 80 });
  expect(KingMissions.isReceived(5)).toBe(false);

  // Claims mission 5 again; otherwise the last check would pass without the new season clearing
  // anything.
  receive({ type: KingMissionAsk.STATE, season: 2, serPro: 80, rwdStr: '{"5":"1_2_3"}' });
  receive({ type: KingMissionAsk.NEW_PLAN, season: 3 });
  expect([KingMissions.isReceived(5), KingMissionPlan.getCurPlanID()]).toEqual([false, 3]);
});
