/*
 * Runs real servers on data folders with a simulated clock and checks that a day is settled
 * exactly once despite long stops, clock changes, time zone changes and failures. Raising
 * `secondsPassed` moves the mocked clock, and `passSecond` then lets the server act on it. The
 * period and the kind of task registered below serve all tests: a settlement notes the day and its
 * count, then schedules three payments. Starting a second server on the same data stands for a
 * restart.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { GOLD } from '../player/attributes';
import { DAY, HOUR } from '../../src/core/day';
import { GameConfig } from '../../src/core/GameConfig';
import { dataFolder } from '../testing/dataFolder';
import { dailyCountsOf, gameDay, nextDay } from './daily';
import { GameServer } from './GameServer';
import { later } from './later';
import { Context } from './Context';
import { onPeriodEnd } from './periods';
import { ofPeriod, owedTo } from './records';
import { passSecond } from './seconds';
import { logInAs } from '../testing/logInAs';

/**
 * Lies outside the world, so a settlement that fails and is rolled back still leaves its entry
 * here.
 */
const settled: [day: number, left: number][] = [];
/** Whether the settlement fails once, and the payment of place 2 always. */
let fails = false;
const paid: number[] = [];
const pay = later<number>('test', (server, place) => {
  // Pushed before the possible error, so that a failed payment has a change in the world to roll
  // back.
  server.world.slice('paid', () => ({ all: [] as number[] })).all.push(place);
  if (fails && place === 2) throw new Error('this place cannot be paid');
  paid.push(place);
});

onPeriodEnd(
  'test',
  ({ now }) => nextDay(now),
  (server) => {
    const count = server.world.slice('count', () => ({ value: 0 }));
    settled.push([gameDay(server.now), count.value]);
    count.value = 0;
    // The entry above is already added, so only the first attempt finds a length of 1 and fails.
    if (fails && settled.length === 1) throw new Error('the ranking fails');
    for (const place of [1, 2, 3]) pay(server, place);
  },
);

let secondsPassed = 0;
/**
 * Taken before `Date.now` is mocked; otherwise the mock would call itself without end.
 */
const { now } = Date;
const servers: GameServer[] = [];

async function start(data: string): Promise<GameServer> {
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 1000 * secondsPassed);
  const server = await GameServer.start({ data });
  servers.push(server);
  return server;
}

afterEach(async () => {
  for (const server of servers.splice(0)) if (server.isOpen) await server.close();
  vi.restoreAllMocks();
  settled.length = paid.length = secondsPassed = 0;
  fails = false;
});

it('settles a day once, with its own time, before players see the next one, however long the server was stopped', async () => {
  const data = dataFolder();
  const first = await start(data);
  const today = gameDay(first.now);
  first.world.slice('count', () => ({ value: 0 })).value = 5;
  secondsPassed = nextDay(first.now) - first.now + 0.5;
  expect(gameDay(first.now), 'the day lasts until it is settled').toBe(today);
  await first.close();

  secondsPassed += 15 * DAY;
  const second = await start(data);
  // Sixteen days have ended, but only the one that was running is settled, with its count of 5.
  // The clock then continues at day `today + 16`.
  expect([settled, gameDay(second.now)]).toEqual([[[today, 5]], today + 16]);
  passSecond(second);
  // No `passSecond` follows: changing the offset must itself settle the day that ends.
  second.clockOffset += DAY;
  expect(settled).toEqual([
    [today, 5],
    [today + 16, 0],
  ]);
});

it.each([5, HOUR, DAY])('settles each day once when the clock is set back by %i seconds', async (back) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const data = dataFolder();
  const first = await start(data);
  const today = gameDay(first.now);
  secondsPassed = nextDay(first.now) - first.now + 1;
  passSecond(first);
  secondsPassed -= back;
  passSecond(first);
  // With 5 seconds, the clock is now about 4 seconds before the end that was already settled, yet
  // the day must not go back.
  expect(gameDay(first.now)).toBe(today + 1);
  await first.close();
  const second = await start(data);
  passSecond(second);
  secondsPassed += back;
  passSecond(second);
  secondsPassed += DAY;
  passSecond(second);
  expect(settled.map(([day]) => day)).toEqual([today, today + 1]);
});

it.each([
  [3, 0, 4],
  [0, 3, 3],
])('settles each day once when the time zone changes from %i to %i in the morning', async (before, after, hour) => {
  const data = dataFolder();
  GameConfig.serverZone = before;
  onTestFinished(() => void (GameConfig.serverZone = 0));
  const first = await start(data);
  const morning = Math.ceil(first.now / DAY) * DAY;
  secondsPassed = morning + hour * HOUR - first.now;
  passSecond(first);
  await first.close();
  // From zone 3 to 0 the stored ends move three hours later, from 0 to 3 three hours earlier.
  GameConfig.serverZone = after;
  const second = await start(data);
  for (const pause of [3 * HOUR, DAY]) {
    secondsPassed += pause;
    passSecond(second);
  }
  expect(settled.map(([day]) => day)).toEqual([gameDay(morning), gameDay(morning) + 1]);
});

it('repeats a failed settlement with all its parts, and continues with the others', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const data = dataFolder();
  const first = await start(data);
  const today = gameDay(first.now);
  first.world.slice('count', () => ({ value: 0 })).value = 5;
  fails = true;
  first.clockOffset += DAY;
  expect(gameDay(first.now)).toBe(today + 1);
  passSecond(first);
  expect(settled, 'the next attempt follows after a minute').toEqual([[today, 5]]);
  secondsPassed += 60;
  passSecond(first);
  // The count is 5 again because the failed attempt's reset to 0 was undone.
  expect(settled).toEqual([
    [today, 5],
    [today, 5],
  ]);
  expect(paid).toEqual([1, 3]);
  // Place 2 waits a minute after its failure, so this second must not try it again.
  passSecond(first);
  await first.close();
  fails = false;
  secondsPassed += 60;
  const second = await start(data);
  for (let i = 0; i < 2; i++) passSecond(second);
  expect(paid).toEqual([1, 3, 2]);
  // If the failed payment had not been rolled back, the saved list would contain place 2 twice.
  expect(second.world.look('paid', () => ({ all: [] as number[] })).all).toEqual([1, 3, 2]);
});

it('sends unclaimed rewards when a record is reset, and never returns to an earlier day', async () => {
  const server = await start(dataFolder());
  const player = logInAs(server, 'Anna');
  const context = new Context(server, player);
  const chests = ofPeriod<{ day: number; won: number }>({
    name: 'chests',
    periodField: 'day',
    currentPeriod: ({ now: time }) => gameDay(time),
    resetFields: () => ({ won: 0 }),
    unclaimedRewards: (_context, { won }) => ({ Chests: won ? [`3:${GOLD}:${won}`] : [] }),
  });
  chests(context).won = 5;
  dailyCountsOf(player, server.now).battles = 1;
  server.clockOffset += 3 * DAY;
  // Read twice, since only the first read may reset the record and owe the 5; a second reset would
  // add another reward.
  expect([chests(context).won, chests(context).won]).toEqual([0, 0]);
  expect(owedTo(context)).toEqual({ Chests: [`3:${GOLD}:5`] });
  dailyCountsOf(player, server.now).battles = 2;
  // A time one day earlier must return the same counts instead of resetting them.
  expect(dailyCountsOf(player, server.now - DAY).battles).toBe(2);
});
