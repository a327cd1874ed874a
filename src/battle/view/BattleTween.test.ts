import { beforeEach, expect, it } from 'vitest';
import { Callback } from '../../engine/Callback';
import { startHeadless } from '../../engine/testing/headless';
import { BattleTimer } from './BattleTimer';
import { BattleTween } from './BattleTween';

const world = startHeadless();
const clock = BattleTimer._instance;
let target: { x: number; alpha: number; name: string };

function pass(ms: number): void {
  world.platform.time += ms;
  clock._update(ms);
}

beforeEach(() => {
  target = { x: 0, alpha: 1, name: 'unit' };
  clock.resume();
});

it('changes properties to or from the given values and then calls `complete`', () => {
  let ends = 0;
  BattleTween.to(
    target,
    { x: 100, name: 5 },
    100,
    null,
    Callback.of(null, () => ends++),
  );
  BattleTween.from(target, { alpha: 0 }, 50);
  expect(target.alpha).toBe(0);
  pass(50);
  expect([target.x, target.alpha, ends, target.name]).toEqual([50, 1, 0, 'unit']);
  pass(50);
  pass(50);
  expect([target.x, ends]).toEqual([100, 1]);
});

it('pauses with the battle timer and then continues at the position of the real time', () => {
  BattleTween.to(target, { x: 100 }, 100);
  pass(20);
  clock.pause();
  pass(40);
  expect(target.x).toBe(20);
  clock.resume();
  pass(10);
  expect(target.x).toBe(70);
});

it('keeps the remaining delay during a pause, repeats until cleared, and replaces other tweens on request', () => {
  const tween = BattleTween.to(target, { x: 100 }, 100, null, null, 50);
  pass(30);
  tween.pause();
  pass(500);
  tween.resume();
  pass(20);
  pass(50);
  expect(target.x).toBe(50);
  BattleTween.to(target, { x: 0 }, 100, null, null, 0, true).repeat = 0;
  for (let i = 0; i < 9; i++) pass(50);
  expect(target.x).toBe(25);
  BattleTween.clearAll(target);
  expect(clock.count).toBe(0);
});
