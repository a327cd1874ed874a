/** Number of times that the light runs around all boxes of the wheel before it stops. */
const ROUNDS = 4;
const STEP_MS = 100;
const SLOWDOWN_MS = 50;
const SLOW_STEPS = 5;

/** A box of the wheel that the light passes. */
export interface Step {
  box: number;
  /** When the light reaches this box, in milliseconds since the wheel began to turn. */
  at: number;
}

/**
 * The way of the light from the box where it last stopped to the box that the player wins. The light runs around the
 * `available` boxes several times and slows down before it stops.
 */
export function lightRun(available: readonly number[], lastBox: number, wonBox: number): Step[] {
  // Places are counted through all rounds: with 5 boxes, place 5 is the first box again.
  const end = ROUNDS * available.length + Math.max(0, available.indexOf(wonBox));
  // Place of `lastBox` while all boxes are available. Otherwise the light may start at another box.
  const start = lastBox - 1;
  const lastFastPlace = end - start - SLOW_STEPS;
  const steps: Step[] = [];
  for (let place = start, at = 0; place <= end; place++) {
    steps.push({ box: available[place % available.length], at });
    const slowSteps = Math.max(0, place - lastFastPlace);
    at += STEP_MS + SLOWDOWN_MS * slowSteps;
  }
  return steps;
}
