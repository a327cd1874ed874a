/*
 * Plays the part of the session: requests leave through a test connection, and the tests
 * themselves call `_received`, `_lost` and `_caughtUp`. `sent.length` serves as the number of the
 * latest request, so it must be read before another one is sent. Error number 1 means success
 * here, and 700 a refusal. `world.advance` moves the time on, which lets the checks for delayed
 * and late requests run.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { makeComponent } from '../engine/testing/component';
import { startHeadless, type World } from '../engine/testing/headless';
import { root } from '../engine/ui/UiRoot';
import { Proto } from '../proto/Proto';
import { askWhenDue } from './askWhenDue';
import { GameEventManager } from './GameEventManager';
import { GameEventType } from './GameEventType';
import { ManageBasis } from './ManageBasis';
import { Requests } from './Requests';
import { connection, sent } from './testing/sentRequests';
import { partOf } from './testing/partOf';

const USE = Proto.API.ProtoItem_ItemUseItemReq;
const OTHER = Proto.API.ProtoItem_ItemGetItemInfoReq;
let world: World;
let failed: unknown[][];

beforeAll(() => {
  world = startHeadless();
  ManageBasis.GameSocket = connection;
  // Registered once for all tests. It reads `failed` at each call, so it fills the new list that
  // `beforeEach` has set.
  GameEventManager.on(GameEventType.REQUEST_FAILED, null, (...data: unknown[]) => failed.push(data));
});

beforeEach(() => {
  // Also resets `repliesHaveNumbers`. Otherwise the numbered replies of one test would make the
  // next treat replies with the number 0 as pushes.
  Requests.clearData();
  failed = [];
});

it('sends a `once` request only once, and gives each reply the context of its request', () => {
  expect([
    Requests.send(USE, null, { once: 5, context: 'first' }),
    Requests.send(USE, null, { once: 5 }),
    Requests.send(USE, null, { once: 6, context: 'second' }),
  ]).toEqual([true, false, true]);
  const seen: unknown[] = [];
  // The replies arrive in reverse order. The message with the number 0 between them counts as a
  // push, because the first reply had a number, so it gets no context.
  Requests._received(USE, sent.length, 1, () => seen.push(Requests.answered));
  Requests._received(USE, 0, 1, () => seen.push(Requests.answered));
  Requests._received(USE, sent.length - 1, 1, () => seen.push(Requests.answered));
  expect([seen, Requests.isOpen(USE)]).toEqual([['second', undefined, 'first'], false]);
});

it('assigns replies in order if the server does not name the request that it answers', () => {
  const seen: unknown[] = [];
  Requests.send(USE, null, { once: 5, context: 'first' });
  Requests.send(USE, null, { once: 6, context: 'second' });
  // The third message finds no open request, so its context is undefined.
  for (let answer = 0; answer < 3; answer++) Requests._received(USE, 0, 1, () => seen.push(Requests.answered));
  expect([seen, Requests.isOpen(USE)]).toEqual([['first', 'second', undefined], false]);
});

it('delays the requests of a new day by a random time, but sends them soon while a window is open', () => {
  let isLooking = false;
  ManageBasis.PanelManage = partOf({ IsNoMainUIShow: () => isLooking });
  // Gives a delay of 20,000 * (0.05 + 0.95 * 0.9) = 18,100 ms. With one check a second, the
  // request leaves after 19 seconds: not in the first 15, but in the next 5.
  vi.spyOn(Math, 'random').mockReturnValue(0.9);
  const askedAfter = (ms: number) => {
    const before = sent.length;
    world.advance(ms);
    return sent.length - before;
  };
  const ask = () => Requests.spread(() => Requests.send(OTHER));
  ask();
  expect([askedAfter(15_000), askedAfter(5000)]).toEqual([0, 1]);
  ask();
  expect(askedAfter(5000)).toBe(0);
  isLooking = true;
  // The next check sends the request and stops the timer, so nothing follows in the 20 seconds
  // after it.
  expect([askedAfter(1000), askedAfter(20_000)]).toEqual([1, 0]);
  connection.connected = false;
  ask();
  expect(askedAfter(30_000), 'nothing is sent while disconnected').toBe(0);
  connection.connected = true;
  expect(askedAfter(1000)).toBe(1);
  vi.restoreAllMocks();
});

it.each([
  ['a fast double tap, though the first reply has arrived', false, 150, 1],
  ['a quick repeated tap', false, 250, 2],
  ['a quick repeated tap, if only the first request is free', true, 250, 1],
  ['a later tap', true, 350, 2],
])('%s (only the first is free: %s) after %i ms: %i requests are sent', (_, freeAtFirst, wait, times) => {
  const button = makeComponent({ width: 100, height: 50 });
  root.addChild(button);
  button.onClick(null, () => Requests.send(USE, null, { once: true, freeAtFirst }));
  world.advance(1000);
  const asked = sent.length;
  for (let press = 0; press < 2; press++) {
    world.click(50, 25);
    // The reply comes at once, so `once` no longer holds back the second tap. Only
    // `ignoreDoubleTap` can do that, and it does so for longer with `freeAtFirst`.
    Requests._received(USE, sent.length, 1, () => {});
    world.advance(wait);
  }
  button.dispose();
  expect(sent.length - asked).toBe(times);
});

it('reports refused and unanswered requests with their context', () => {
  Requests.send(USE, null, { once: true, context: 'refused' });
  Requests._received(USE, sent.length, 700, () => {});
  Requests.send(USE, null, { context: 'late' });
  world.advance(14000);
  Requests.send(OTHER, null, { context: 'cut' });
  // The request `late` is now 16 seconds old and is given up. `cut` has waited only 2 seconds and
  // fails when the connection is lost.
  world.advance(2000);
  Requests._lost();
  expect(failed).toEqual([
    [USE, 700, 'refused'],
    [USE, -1, 'late'],
    [OTHER, -1, 'cut'],
  ]);
});

it('handles a reply that was missed while disconnected once, and then runs `afterMissed`', () => {
  Requests.send(USE, null, { context: 'a purchase' });
  const purchase = sent.length;
  // Moves the purchase to the missed requests, since it was not sent through `ask`.
  Requests._lost();
  connection.isCaughtUp = false;
  const handled: unknown[] = [];
  Requests.afterMissed(() => handled.push('all'));
  const again = () =>
    Requests._isMissed(purchase) && Requests._received(USE, purchase, 1, () => handled.push(Requests.answered));
  again();
  // The new connection is lost before other messages arrive.
  Requests._lost();
  // Does nothing: the second `_lost` has removed the purchase, which was already answered, so
  // `_isMissed` returns false.
  again();
  Requests._caughtUp();
  connection.isCaughtUp = true;
  Requests.afterMissed(() => handled.push('nothing more'));
  expect(handled).toEqual(['a purchase', 'all', 'nothing more']);
});

it('repeats a failed request when a window opens, until it is answered or the server has no data', () => {
  let asked = 0;
  const answers = [700, 700, 1];
  Requests.ask(() => (asked++, Requests.send(OTHER)));
  for (const errno of answers) {
    // A window that reports the refusal opens and so runs `askAgain`, which must not repeat the request yet.
    Requests._received(OTHER, sent.length, errno, () => Requests.askAgain());
    Requests.askAgain();
    // Passes the 1000 ms in which a failed request is not repeated. Each 700 thus leads to one
    // more request, and the success to none: 1 + 2 = 3.
    world.advance(1100);
    Requests.askAgain();
  }
  expect(asked).toBe(3);
  Requests.ask(() => (asked++, Requests.send(OTHER)));
  // Error number 0 means that the server has no data, so the request is not kept for repetition.
  Requests._received(OTHER, sent.length, 0, () => {});
  world.advance(1100);
  Requests.askAgain();
  expect(asked).toBe(4);
});

it('`askWhenDue` sends at most every ten seconds, and never while a request is open or the client is disconnected', () => {
  let ticks = 0;
  const tick = () => askWhenDue(OTHER, () => (ticks++, Requests.send(OTHER)));
  connection.connected = false;
  tick();
  connection.connected = true;
  tick();
  // More than ten seconds have passed, but the request is given up only after 16, so it is still
  // open and the next tick sends nothing.
  world.advance(11000);
  tick();
  Requests._received(OTHER, sent.length, 1, () => {});
  tick();
  // Comes directly after a request was sent, so the count stays at 2.
  tick();
  expect(ticks).toBe(2);
});
