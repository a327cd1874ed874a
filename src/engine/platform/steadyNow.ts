let latest = 0;
let lead = 0;

/** Milliseconds of the device's clock. Where somebody sets that back, they go on: else all that waits would stand still meanwhile. */
export function steadyNow(): number {
  const now = Date.now();
  lead = Math.max(lead, latest - now);
  return (latest = now + lead);
}
