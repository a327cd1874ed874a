/*
 * Checks tweens by changing one shared object and advancing time by hand through `_update`, so no
 * frame loop or real clock is involved. The tweens share a static list, so each test must leave it
 * empty for the next.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { Callback } from './Callback';
import { Ease } from './Ease';
import { Tween } from './Tween';

const target = { x: 0, y: 0, destroyed: false };

afterEach(() => {
  Tween.clearAll(target);
  // `clearAll` only marks tweens as ended; this step drops them from the list.
  Tween._update(0);
  Object.assign(target, { x: 0, y: 0, destroyed: false });
});

describe('Tween', () => {
  it('reads the start values after the delay and ends exactly at the given values', () => {
    const ends: number[] = [];
    Tween.to(
      target,
      { x: 100 },
      200,
      Ease.quadOut,
      Callback.of(null, () => ends.push(target.x)),
      100,
    );
    target.x = 50;
    Tween._update(99);
    expect(target.x).toBe(50);
    target.x = 20;
    // 200 ms have passed, 100 of them after the delay: half the duration gives an eased share of
    // 0.75, so 20 + 80 * 0.75 = 80.
    Tween._update(101);
    expect(target.x).toBe(80);
    Tween._update(500);
    expect([target.x, ends]).toEqual([100, [100]]);
    expect(Tween.count).toBe(0);
  });

  it('runs several tweens of one target, and keeps the current values when they are cleared', () => {
    let completions = 0;
    const done = Callback.of(null, () => completions++, [], false);
    const first = Tween.to(target, { x: 100 }, 100, undefined, done);
    Tween.to(target, { y: 100 }, 100, undefined, done);
    Tween._update(50);
    first.clear();
    Tween._update(50);
    expect([target.x, target.y, completions]).toEqual([50, 100, 1]);
    Tween.to(target, { x: 0 }, 100, undefined, done);
    // The next step ends the tween before it changes `x`.
    target.destroyed = true;
    Tween._update(100);
    expect([target.x, completions, Tween.count]).toEqual([50, 1, 0]);
  });

  it('calls `onUpdate` after every step', () => {
    const steps: number[] = [];
    Tween.to(target, { x: 30 }, 30).onUpdate = () => steps.push(target.x);
    for (let i = 0; i < 4; i++) Tween._update(10);
    expect(steps).toEqual([10, 20, 30]);
  });

  it('can start the next tween in its `complete` callback', () => {
    Tween.to(
      target,
      { x: 10 },
      10,
      undefined,
      Callback.of(null, () => Tween.to(target, { x: 20 }, 10)),
    );
    // `_update` fixes its loop's length beforehand, so the new tween first moves in the next call.
    Tween._update(10);
    expect(target.x).toBe(10);
    Tween._update(10);
    expect(target.x).toBe(20);
  });
});
