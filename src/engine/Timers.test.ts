/*
 * Checks the timers without real waiting: each `_update` call is one frame that advances the clock
 * by the given milliseconds, and `_flush` separately runs the `callLater` calls. `setup` gives
 * each test its own clock, owner and call log, so that times start at 0 and no timer leaks into
 * another test.
 */
import { describe, expect, it } from 'vitest';
import { Timers } from './Timers';

function setup() {
  const timers = new Timers();
  const calls: string[] = [];
  const owner = {};
  const log = (name: string) => calls.push(name);
  return { timers, calls, owner, log };
}

describe('Timers', () => {
  it('replaces a pending call of the same owner and method, unless `replace` is false', () => {
    const { timers, calls, owner, log } = setup();
    timers.once(50, owner, log, ['first']);
    timers.once(100, owner, log, ['second']);
    timers._update(60);
    expect(calls).toEqual([]);
    // The clock is now at 120, past the second timer's due time of 100. The first, due at 50, was
    // removed when the second started.
    timers._update(60);
    expect(calls).toEqual(['second']);
    timers.once(10, owner, log, ['a'], false);
    timers.once(20, owner, log, ['b'], false);
    // Both timers are due by 150, so one frame runs them in the order they were added.
    timers._update(30);
    expect(calls).toEqual(['second', 'a', 'b']);
  });

  it("accepts only arguments that fit the method's types", () => {
    const { timers, calls, owner } = setup();
    const train = (troop: string, count: number) => calls.push(`${troop}: ${count}`);
    timers.once(0, owner, train, ['archers', 5]);
    expect(calls).toEqual(['archers: 5']);
    // @ts-expect-error the arguments are in the wrong order
    timers.once(1, owner, train, [5, 'archers']);
  });

  it('calls the method at once for a missing, zero or negative delay, and removes the pending call', () => {
    const { timers, calls, owner, log } = setup();
    timers.once(10, owner, log, ['late']);
    timers.once(0, owner, log, ['now']);
    // `NaN > 0` is false, so this delay takes the same path as 0.
    timers.once(NaN, owner, log, ['nan']);
    expect(calls).toEqual(['now', 'nan']);
    timers._update(100);
    expect(calls).toEqual(['now', 'nan']);
  });

  it('runs a loop at most once a frame and keeps its period', () => {
    const { timers, owner } = setup();
    let runs = 0;
    timers.loop(10, owner, () => runs++);
    timers._update(1000);
    expect(runs).toBe(1);
    // The long frame ran the loop once and moved its due time to 1010. These frames reach 1050, so
    // it runs at 1010, 1020, 1030, 1040 and 1050: five more runs.
    for (let i = 0; i < 10; i++) timers._update(5);
    expect(runs).toBe(6);
  });

  it('runs `frameOnce` in the next frame at the earliest', () => {
    const { timers, calls, owner, log } = setup();
    timers.loop(1, owner, () => {
      // Requested during frame 1, the call is due in frame 2.
      if (timers.frame === 1) timers.frameOnce(1, owner, log, ['next']);
    });
    timers._update(16);
    expect(calls).toEqual([]);
    timers._update(16);
    expect(calls).toEqual(['next']);
  });

  it('lets a callback start its own timer again, and clears all timers of an owner and method', () => {
    const { timers, owner } = setup();
    let runs = 0;
    const again = () => {
      if (++runs < 3) timers.once(10, owner, again);
    };
    timers.once(10, owner, again);
    for (let i = 0; i < 10; i++) timers._update(10);
    expect(runs).toBe(3);
    timers.once(10, owner, again, [], false);
    timers.once(20, owner, again, [], false);
    timers.callLater(owner, again);
    // Removes both timers and the `callLater` request, which are kept in separate lists.
    timers.clear(owner, again);
    timers._update(100);
    timers._flush();
    expect(runs).toBe(3);
    expect(timers.count).toBe(0);
  });

  it('runs `callLater` calls once, in their order, with the first arguments', () => {
    const { timers, calls, owner, log } = setup();
    const other = () => {
      calls.push('other');
      // The request with 'first' is still waiting at this point, so this one is dropped.
      timers.callLater(owner, log, ['from inside']);
    };
    timers.callLater(owner, other);
    timers.callLater(owner, log, ['first']);
    timers.callLater(owner, log, ['second']);
    timers._flush();
    expect(calls).toEqual(['other', 'first']);
    timers._flush();
    expect(calls).toEqual(['other', 'first']);
  });

  it('runs a pending call on request, and continues after a callback that throws', () => {
    const { timers, calls, owner, log } = setup();
    timers.runTimer(owner, log);
    timers.once(500, owner, log, ['asked']);
    // Running the call also removes its timer, so the update to 1000 does not run it again.
    timers.runTimer(owner, log);
    timers._update(1000);
    expect(calls).toEqual(['asked']);
    // The error is caught around each single call, so the timer added after this one still runs in
    // the same frame.
    timers.once(1, {}, () => {
      throw new Error('broken on purpose');
    });
    timers.once(1, owner, log, ['after']);
    timers._update(10);
    expect(calls).toEqual(['asked', 'after']);
  });
});
