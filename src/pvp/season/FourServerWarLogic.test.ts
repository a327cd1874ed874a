/*
 * Checks the season's rules by feeding replies to the receiving methods and reading the results
 * back from the singletons. Both tests share the small tables, the unlocked functions and the
 * player set up before each case. The clock is the player's `time`, which the truce test moves by
 * hand.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { DAY } from '../../core/day';
import { FunctionManage } from '../../core/FunctionManage';
import { GameConfig } from '../../core/GameConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { FourServerWarLogic } from './FourServerWarLogic';
import { FourWarWgbyData } from './FourWarWgbyData';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { partOf } from '../../core/testing/partOf';
import '../../player/testing/player';

const NINE = 21 * 3600;
/**
 * With `m_mapCustom` empty, `getStarTime` falls back to its default of 75600 seconds, which equals
 * `NINE`.
 */
const player = { time: 0, m_mapCustom: {} };

beforeEach(() => {
  GameConfig.serverZone = 0;
  // A `preid` of -1 marks the first of a chain, so 10102 unlocks only once 10101 is claimed.
  const achievement = (id: number, preid: number) => [id, 20001, '1', 1, '', '22', preid, ''];
  TemplateReader.useTables({
    GameConfig: {
      key: ['id', 'data'],
      data: [
        [802046, '1800,1800'],
        [802048, '1800,3600'],
        [503016, '300'],
      ],
    },
    CrossAchieve: {
      key: ['id', 'type', 'param', 'scope', 'time', 'reset', 'preid', 'rewards'],
      data: [achievement(10101, -1), achievement(10102, 10101)],
    },
    CrossMission: { key: ['id'], data: [] },
  });
  // Without this, `isOpen` could fail and `getTruceState` would return `Truce.NONE` at any time.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  Object.assign(ManageBasis, { CharData: player });
});

// The rows sit on the edges: 2 begins at 20:25, 0 lasts from 20:30 through 21:30, and 1 returns a
// second later.
test.each([
  [20 * 3600 + 24 * 60, 1],
  [20 * 3600 + 25 * 60, 2],
  [20 * 3600 + 30 * 60, 0],
  [21 * 3600 + 30 * 60, 0],
  [21 * 3600 + 30 * 60 + 1, 1],
])('at second %i of the second day, the truce state of the war of four servers is %i', (second, state) => {
  const { inst } = FourServerWarLogic;
  const group = (...uids: number[]) => ({
    groupInfo: uids.map((factionUid) => ({ factionUid, stage: 2, basePower: 1n })),
  });
  // The start is 10:00 on day 50, in milliseconds. Stage 2 adds one day to that day's midnight, so
  // the battle falls on day 51.
  const tell = (...uids: number[]) =>
    FourServerWarLogic.recvGetFactionsInfoReq(
      partOf({
        factions: { 3: group(...uids) },
        activityStartTime: BigInt((50 * DAY + 36_000) * 1000),
      }),
    );
  tell(1, 2);
  player.time = 51 * DAY + second;
  expect(inst.getStarTime()).toBe(51 * DAY + NINE);
  expect(inst.getTruceState()).toBe(state);
  // A single group with a single legion has no opponents, so the result is `Truce.NONE` (1)
  // whatever the time.
  tell(1);
  expect(inst.getTruceState()).toBe(1);
});

test('a claim opens the next achievement of a chain; a new season resets the chain', () => {
  const tell = (cover: boolean, his: Record<string, number>, period = 'season') =>
    FourWarWgbyLogic.wgbyResp({ cover, dts: [{ k: 'own', records: [], history: { [period]: { his } } }] });
  const rows = TemplateReader.getTemplateArray(TemplateReader.CROSSS_ACHIEVE);
  const current = () => FourWarWgbyData.inst.getcurlineAchieve(rows).id;
  tell(true, {});
  expect(current()).toBe(10101);
  tell(false, { ach_10101: 1 });
  expect(current()).toBe(10102);
  // This claim goes under another period, so the covering `season` reply that follows must leave
  // it in place.
  tell(false, { ach_20101: 1 }, 'forever');
  tell(true, {});
  expect(current()).toBe(10101);
  expect(FourWarWgbyLogic.checkGotten('ach', 20101), 'a reward that can be claimed only once stays claimed').toBe(true);
});
