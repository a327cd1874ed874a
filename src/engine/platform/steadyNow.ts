let latest = 0;
let addedMs = 0;

/**
 * Milliseconds of the device's clock that never run backwards. If the player sets the clock back, everything that waits
 * for a time would stand still.
 */
export function steadyNow(): number {
  const now = Date.now();
  addedMs = Math.max(addedMs, latest - now);
  return (latest = now + addedMs);
}
