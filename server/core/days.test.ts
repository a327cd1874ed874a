/*
 * Checks that calendar rules follow the server's time zone and that daily rewards cannot be
 * claimed again after the clock was set back. The first test collects schedules, period ends and
 * similar values with `calendarAt` at the same local time in several zones and expects equal
 * results. The second claims rewards while `server.now` moves between days. The zone is shared
 * state in `GameConfig`, so it has to be 0 again before each expected value is computed.
 */
import { afterEach, expect, it } from 'vitest';
import { DAY, dayOfRun, HOUR } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { Period, periodEnd } from '../../src/pve/challengeTasks/challengeRules';
import { isDuelOpen } from '../../src/pve/peakDuel/duelRules';
import { weekdayAt } from '../../src/pve/provingGround/classicRules';
import { runningActivities } from '../activities/schedule';
import { cycleOf } from '../cities/counterattack';
import { endOfTruce, truceOf } from '../cities/truce';
import { seasonOf } from '../court/missionSeasons';
import { hoursToRefill } from '../field/siteRefills';
import { nextStart, nextThroneWar } from '../field/warSchedule';
import '../main';
import '../activities/signIn';
import { useAttempts } from '../modes/attempts';
import '../profile/military';
import { testPlayer } from '../testing/testPlayer';
import { nextDay } from './daily';
import { GameServer, WEDNESDAY } from './GameServer';
import { nextWeek } from './weekly';

/** Id in the table `PURCHASE` of a kind of attempts: players have three of them each day and can buy more. */
const ATTEMPTS = 110;

// A failed comparison skips the reset in the loop, and the zone would otherwise carry over to the
// next test.
afterEach(() => void (GameConfig.serverZone = 0));

/** Converts server seconds to the local time of the server's time zone. */
const localTime = (time: number) => time + GameConfig.serverZone * HOUR;

/** Everything that depends on the day, the week or the hour, at this local time. */
function calendarAt(real: GameServer, time: number) {
  // Turns local time into server seconds: in zone 8 the same local time comes 8 hours earlier.
  // `openedAt` is shifted alike, so the age of the server stays equal.
  const now = time - GameConfig.serverZone * HOUR;
  const openedAt = WEDNESDAY - 20 * DAY - GameConfig.serverZone * HOUR;
  // Overrides only these two properties and inherits the rest, so the real server keeps its clock.
  const server: GameServer = Object.create(real, { now: { value: now }, openedAt: { value: openedAt } });
  const missions = seasonOf(server);
  // Times are converted back to local time to be comparable between zones. A negative `end` is not
  // a time, so it becomes `true` instead of being shifted.
  return {
    runs: runningActivities({ server, now }).map(({ plan, start, end }) => [
      plan.id,
      localTime(start),
      end < 0 || localTime(end),
    ]),
    counterattack: cycleOf(server).rounds.map(localTime),
    missions: [missions.phase, localTime(missions.start)],
    truce: [truceOf(server), localTime(endOfTruce(server))],
    wars: [nextStart(server), nextThroneWar(server)].map(localTime),
    periodEnds: [
      nextDay(now),
      nextWeek(server),
      ...[Period.DAY, Period.WEEK].map((period) => periodEnd(period, now)),
    ].map(localTime),
    others: [isDuelOpen(now), weekdayAt(now), hoursToRefill(now), dayOfRun(openedAt, now)],
  };
}

it("uses the server's time zone for everything that depends on the time", async () => {
  const server = await GameServer.start({});
  // Since 5 and 24 have no common divisor, the steps reach every hour of the day within 120 hours.
  for (let hour = 0; hour < 22 * 24; hour += 5) {
    const time = WEDNESDAY + hour * HOUR + 60;
    const expected = calendarAt(server, time);
    for (const zone of [8, -5]) {
      GameConfig.serverZone = zone;
      expect(calendarAt(server, time), `zone ${zone}, hour ${hour}`).toEqual(expected);
      GameConfig.serverZone = 0;
    }
  }
  await server.close();
});

it('gives no daily reward twice when the clock is set back and the server restarts', () => {
  const { ask, context, server } = testPlayer({ level: 60 });
  // The last claim uses up all three attempts at once, so a second one on the same day must fail.
  const claims = [
    () => ask('ProtoWorldBoss_SignInReq'),
    () => ask('ProtoPlayer_PlayerMilitaryDayRewardReq', { id: 100 }),
    () => useAttempts(context(), ATTEMPTS, 3),
  ];
  const claimed = () =>
    claims.map((claim) => {
      try {
        claim();
        return true;
      } catch {
        return false;
      }
    });
  // Read once, because `server.now` is overwritten below and all offsets must count from the same
  // day.
  const today = server.now;
  const days = [0, 1, 0, 1, 2].map((day) => {
    server.now = today + day * DAY;
    return claimed();
  });
  const [all, none] = [true, false].map((is) => claims.map(() => is));
  // Days 0 and 1 are granted. Going back to day 0 and then to day 1 gives nothing, as day 1 was
  // already claimed; day 2 is new and is granted again.
  expect(days).toEqual([all, all, none, none, all]);
});
