let latest = 0;
let addedMs = 0;

/**
 * The device's clock in milliseconds, but never running backwards. If the player sets the clock back, all timers would
 * stand still otherwise.
 */
export function steadyNow(): number {
  const now = Date.now();
  addedMs = Math.max(addedMs, latest - now);
  return (latest = now + addedMs);
}
