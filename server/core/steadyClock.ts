import { MINUTE } from '../../src/core/day';

/** How much slower the time passes until the machine's clock has caught up. */
const SLOWER = 1 / 20;

/**
 * Tells the machine's time in seconds, but never runs back: a day would come twice, and all that waits would stand still. Where somebody
 * sets the clock back, this one goes on a little slower until both agree again. Another start follows the machine at once.
 */
export function steadyClock(): () => number {
  let last = Date.now() / 1000;
  let ahead = 0;
  return () => {
    const now = Date.now() / 1000;
    const passed = now - last;
    last = now;
    if (passed < -MINUTE)
      console.warn(
        `The clock has been set back by ${Math.round(-passed / MINUTE)} minutes. The game follows slowly, or at once when it is started anew.`,
      );
    // Somebody asks every few seconds, so more than a minute is a clock that has been set forward again.
    ahead = Math.max(0, ahead - passed * (passed > 0 && passed < MINUTE ? SLOWER : 1));
    return now + ahead;
  };
}
