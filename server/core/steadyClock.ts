import { MINUTE } from '../../src/core/day';

/** Share of each second by which this clock runs slower until the machine's clock has caught up. */
const CATCH_UP_RATE = 1 / 20;

/**
 * Returns a clock that gives the machine's time in seconds, but never runs backwards: a day would begin twice, and
 * everything that waits for a time would stop. If the machine's clock is set back, this clock runs slightly slower
 * until both agree. After a restart it agrees at once.
 */
export function steadyClock(): () => number {
  let last = Date.now() / 1000;
  /** Seconds by which this clock is ahead of the machine's. */
  let ahead = 0;
  return () => {
    const now = Date.now() / 1000;
    const passed = now - last;
    last = now;
    if (passed < -MINUTE)
      console.warn(
        `The clock has been set back by ${Math.round(-passed / MINUTE)} minutes. The game follows slowly, or at once when it is started anew.`,
      );
    // The clock is read every few seconds, so a whole minute cannot have passed since the last time.
    const wasMachineClockSet = passed < 0 || passed >= MINUTE;
    // If the machine's clock was set back by an hour, `passed` is -3600, and this clock is an hour ahead.
    if (wasMachineClockSet) ahead -= passed;
    else ahead -= passed * CATCH_UP_RATE;
    ahead = Math.max(0, ahead);
    return now + ahead;
  };
}
