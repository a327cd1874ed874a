/** Number of times that the light runs around all boxes of the wheel before it stops. */
const ROUNDS = 4;
const STEP_MS = 100;
const SLOWDOWN_MS = 50;
const SLOW_STEPS = 5;

export interface Step {
  box: number;
  /** When the light reaches this box, in milliseconds since the wheel began to turn. */
  at: number;
}

/**
 * The way of the light from the box where it last stopped to the box that the player wins. The last steps are slower.
 */
export function lightRun(open: readonly number[], last: number, drawn: number): Step[] {
  const end = Math.max(0, open.indexOf(drawn)) + ROUNDS * open.length;
  const slowFrom = end - last + 1 - SLOW_STEPS;
  const steps: Step[] = [];
  for (let place = last - 1, at = 0; place <= end; place++) {
    steps.push({ box: open[place % open.length], at });
    at += STEP_MS + Math.max(0, SLOWDOWN_MS * (place - slowFrom));
  }
  return steps;
}
