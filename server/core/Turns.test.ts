/*
 * Drives `Turns` with tasks that add to a list when they run, then checks the order in that list.
 * A string as payer goes to the queue of logins, a number to the requests, and the value that the
 * task returns is who gets charged. Clients that never pause are loops that queue the next request
 * once the last is answered. Where the clock is stopped, server time moves only through `pass`,
 * while immediates and timers stay real, so rounds still run.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Turns } from './Turns';

/** Replaces the clock, so that only answers take time, however busy the machine is. */
function stopClock(): { pass(ms: number): void } {
  let now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  return { pass: (ms) => void (now += ms) };
}

it('answers the player who uses the most server time last, and makes him wait for a while', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const answered: string[] = [];
  // The cost must pass inside the task, because `serve` charges the difference between the clock
  // before and after it.
  const ask = (who: string, cost: number) => turns.runInTurn(who, () => (clock.pass(cost), answered.push(who), who));
  await ask('greedy', 1050);
  const greedy = ask('greedy', 0);
  await Promise.all([ask('modest', 1), ask('newcomer', 0)]);
  // The 50 ms that he has used too much are forgiven after half a second.
  clock.pass(300);
  // A real pause, since `Turns` looks at waiting tasks again after a real timer of 50 ms. So far
  // 30 ms are forgiven, and 1020 is still above 1000.
  await pause(100);
  expect(answered).toEqual(['greedy', 'modest', 'newcomer']);
  // Now 600 idle milliseconds have forgiven 60 ms: 990 is within the limit, and the next look lets
  // him in.
  clock.pass(300);
  await greedy;
});

it('lets players in one after the other when many log in at once, so that each soon gets all replies', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const answered: number[] = [];
  const come = async (uid: number) => {
    // The login returns `uid`, so its 20 ms count for the player. With three replies he reaches 35
    // ms, far below the 200 ms from which a login would go before his requests.
    await turns.runInTurn('an address', () => (clock.pass(20), uid));
    for (let i = 0; i < 3; i++) await turns.runInTurn(uid, () => (clock.pass(5), answered.push(uid), uid));
  };
  await Promise.all([1, 2, 3].map(come));
  expect(answered).toEqual([1, 1, 1, 2, 2, 2, 3, 3, 3]);
});

it('lets addresses take turns with logins, so that a crowd from one address delays nobody else', async () => {
  const turns = new Turns(true);
  const order: string[] = [];
  const come = (who: string, address: string) => turns.runInTurn(address, () => (order.push(who), address));
  const crowd = Array.from({ length: 20 }, () => come('one of many', 'school'));
  await Promise.all([...crowd, come('neighbour', 'home')]);
  expect(order.indexOf('neighbour')).toBeLessThan(3);
});

it('prefers logins from addresses that were not served recently, so that crowds from many addresses delay nobody else', async () => {
  const turns = new Turns(true);
  const order: string[] = [];
  const come = (who: string, address: string) => turns.runInTurn(address, () => (order.push(who), address));
  const crowds = Array.from({ length: 60 }, (_, i) => come('one of many', `place ${i % 20}`));
  await Promise.all(crowds.slice(0, 20));
  // The neighbour joins when 20 logins are already in `order`, so the bound of 25 lets at most
  // four others go before him.
  await Promise.all([...crowds, come('neighbour', 'home')]);
  expect(order.indexOf('neighbour')).toBeLessThan(25);
});

it('lets new players in although those who are online never pause', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const order: (string | number)[] = [];
  const ask = (who: string | number) => turns.runInTurn(who, () => (clock.pass(1), order.push(who), who));
  const play = async (uid: number) => {
    for (let i = 0; i < 20; i++) await ask(uid);
  };
  await Promise.all([...Array.from({ length: 12 }, (_, uid) => play(uid)), ask('newcomer')]);
  expect(order.indexOf('newcomer')).toBeLessThan(12);
});

it('does not let a player wait for many others who keep the server busy', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const order: (string | number)[] = [];
  const play = async (uid: number) => {
    for (let i = 0; i < 15; i++) await turns.runInTurn(uid, () => (clock.pass(20), order.push(uid), uid));
  };
  const greedy = Array.from({ length: 20 }, (_, uid) => uid);
  // Leaves each player with 15 * 20 = 300 ms used. That is more than 200, so a login now goes
  // before their requests.
  await Promise.all(greedy.map(play));
  order.length = 0;
  const come = (i: number) => turns.runInTurn(`home ${i}`, () => (order.push('newcomer'), 100 + i));
  await Promise.all([...greedy.map(play), ...[1, 2, 3, 4, 5].map(come)]);
  expect(order.lastIndexOf('newcomer')).toBeLessThan(10);
});

it('does not let a player wait for hundreds of accounts of one address', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const order: (string | number)[] = [];
  const play = async (uid: number) => {
    for (let i = 0; i < 4; i++) await turns.runInTurn(uid, () => (clock.pass(20), order.push(uid), uid), 'crowd');
  };
  const crowd = Array.from({ length: 100 }, (_, uid) => uid);
  await Promise.all(crowd.map(play));
  // He has used 150 ms, more than the 80 ms of each account in the crowd. He still goes first
  // because the crowd's 8000 ms together exceed 5000, which adds 3000 to each of its requests.
  await turns.runInTurn('home', () => (clock.pass(150), 1000), 'home');
  order.length = 0;
  await Promise.all([...crowd.map(play), turns.runInTurn(1000, () => (order.push('player'), 1000), 'home')]);
  expect(order.indexOf('player')).toBeLessThan(3);
});

it('still answers the player who has used the most time while others never pause, but rarely', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const order: string[] = [];
  const play = async (uid: number, times: number, cost: number) => {
    for (let i = 0; i < times; i++)
      await turns.runInTurn(uid, () => (clock.pass(cost), order.push(`answer ${uid}`), uid));
  };
  // Uses 1001 ms, just past the 1000 from which requests must wait.
  await play(0, 100, 10.01);
  order.length = 0;
  // Not awaited: once the others finish, the stopped clock forgives nothing more, and he would
  // wait forever. Each of his 20 ms answers blocks the next for 15 * 20 = 300 ms, while the others
  // need only 400 ms in all.
  void play(0, 20, 20);
  void turns.runLast(0, () => (order.push('news'), 0));
  await Promise.all(Array.from({ length: 20 }, (_, i) => play(i + 1, 20, 1)));
  expect(order).toEqual(expect.arrayContaining(['answer 0', 'news']));
  expect(order.filter((what) => what === 'answer 0').length).toBeLessThan(4);
});

it('runs the last tasks now and then although players never pause', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  const order: string[] = [];
  // The length merely serves as a numeric payer: 6 for an answer, 4 for news.
  const act = (what: string) => () => (clock.pass(1), order.push(what), what.length);
  const play = async (uid: number) => {
    for (let i = 0; i < 20; i++) await turns.runInTurn(uid, act('answer'));
  };
  const news = Array.from({ length: 50 }, (_, i) => turns.runLast(100 + i, act('news')));
  await Promise.all([...Array.from({ length: 12 }, (_, uid) => play(uid)), ...news]);
  // Counts only news sent before the last answer, since the rest follow freely. The answers take
  // 240 ms and a push is late after 100, so about three are early.
  const early = order.slice(0, order.lastIndexOf('answer')).filter((what) => what === 'news').length;
  expect(early).toBeGreaterThan(0);
  expect(early).toBeLessThan(25);
});

it('removes the addresses of players who have left', async () => {
  const clock = stopClock();
  const turns = new Turns(true);
  for (let i = 0; i < 100; i++) {
    await turns.runInTurn(`home ${i}`, () => (clock.pass(1), i), `home ${i}`);
    // Forgives 10 ms, more than the 1 ms used, so the next charge removes this player and his
    // address.
    clock.pass(100);
  }
  expect((turns as unknown as { usedTimes: { byPayer: Map<unknown, unknown> } }).usedTimes.byPayer.size).toBeLessThan(
    5,
  );
});
