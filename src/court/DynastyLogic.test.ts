/*
 * Checks the timing and ranking rules of the throne war without a server. Replies go straight into
 * the `recv` methods of `DynastyLogic`, and the tests then compare what its getters return at a
 * chosen time. The `DynastyLogic.inst` singleton keeps its groups from one test to the next, so
 * tests that depend on groups store their own first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DAY } from '../core/day';
import { FunctionManage } from '../core/FunctionManage';
import { GameConfig } from '../core/GameConfig';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { DynastyLogic } from './DynastyLogic';
import { partOf } from '../core/testing/partOf';
import '../player/testing/player';

const EIGHT = 20 * 3600;
/**
 * Starts at 09:00 on day 50, yet the battle is at 20:00 that day, because `getStarTime` counts
 * from midnight and not from the start of the activity.
 */
const activity = { activityId: 1, startTime: 50 * DAY + 9 * 3600, temActivityDefine: { name: 'Dynasty' } };
const player = { time: 0 };
const legion = (factionUid: number, basePower: bigint, stage = 1) => ({
  factionUid,
  basePower,
  stage,
  baseRank: 0,
  groupId: 0,
  score: 0,
  lastRank: 0,
  baseCity: 0,
  serverId: 0,
});
/**
 * Keys start at 1, and the lists pass through the real reply handler, so its sorting and number
 * conversion apply.
 */
const groups = (...lists: ReturnType<typeof legion>[][]) =>
  DynastyLogic.recvGetFactionsInfoReq({
    factions: Object.fromEntries(lists.map((groupInfo, i) => [i + 1, { groupInfo }])),
  });

beforeEach(() => {
  GameConfig.serverZone = 0;
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [802003, '600,1200'],
        [802029, '600,1800'],
        [503016, '300'],
      ],
    },
  });
  Object.assign(ManageBasis, {
    CharData: player,
    ActivityLogic: { getDynastyActivityType: () => 36, getDataByDefineType: () => activity, isStart: () => true },
  });
  // Set by hand because no groups are requested here; without it `getStarTime` returns 0.
  DynastyLogic.inst.m_actData = partOf(activity);
});

test.each([
  [-15 * 60 - 1, 1],
  [-15 * 60, 2],
  [-10 * 60 - 1, 2],
  [-10 * 60, 0],
  [20 * 60, 0],
  [20 * 60 + 1, 1],
])('%i seconds after the start of the battle, the state of the truce is %i', (offset, state) => {
  groups([legion(1, 5n), legion(2, 9n)]);
  player.time = 50 * DAY + EIGHT + offset;
  expect(DynastyLogic.getDynastyTruceState()).toBe(state);
  // A single legion has no opponent, so the result is `Truce.NONE` (1) at every offset.
  groups([legion(1, 5n)]);
  expect(DynastyLogic.getDynastyTruceState()).toBe(1);
});

test('sorts the strongest legion of a group first; the second stage is a day later', () => {
  groups([legion(1, 5n, 2), legion(2, 9n, 2)], [legion(3, 1n, 2)]);
  expect(DynastyLogic.inst.m_data.aryGroup.map((group) => group.map((one) => one.factionUid))).toEqual([[2, 1], [3]]);
  expect(DynastyLogic.inst.getStarTime()).toBe(51 * DAY + EIGHT);
  // 600 s of preparation plus 1200 s of fighting.
  expect(DynastyLogic.inst.getEndTime() - DynastyLogic.inst.getStarTime()).toBe(1800);
});

// Legion 2 is in the group and legion 4 in none. The battle's last second is 1800, so 1801 is just
// past it.
test.each([
  ['before the battle', -1, false, 2, false],
  ["while the player's legion fights", 60, false, 2, true],
  ['while only other legions fight', 60, false, 4, false],
  ['in a season, while other legions fight', 60, true, 4, true],
  ['after the battle', 1801, true, 2, false],
])('red dot of the throne war: %s', (_when, offset, season, legionID, shows) => {
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  Object.assign(ManageBasis, { CrossServerLogic: { isCrossService: () => season } });
  ManageBasis.classes.LegionData = partOf({ inst: { legionID } });
  groups([legion(1, 5n), legion(2, 9n)]);
  player.time = 50 * DAY + EIGHT + offset;
  expect(DynastyLogic.isShowRedDot()).toBe(shows);
});

test('keeps the final ranking of the last throne war and the start of the next one', () => {
  ManageBasis.classes.LegionData = partOf({ AllLegionSimpleInfo: { 2: { serverId: 7 } } });
  DynastyLogic.recvGetHistoryInfoReq({
    nextTime: 99n,
    groupInfo: [
      { ...legion(1, 5n), lastRank: 2 },
      { ...legion(2, 9n), lastRank: 1 },
    ],
  });
  const { m_data } = DynastyLogic.inst;
  // Legion 9 did not take part, hence rank 0. Rank 2 belongs to legion 1, which has no entry in
  // `AllLegionSimpleInfo`, hence null.
  expect([
    m_data.nNextStarTime,
    m_data.getLastRank(1),
    m_data.getLastRank(9),
    m_data.getLastLegion(),
    m_data.getLastLegion(2),
  ]).toEqual([99, 2, 0, { serverId: 7 }, null]);
});
