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
  // Places are counted on through all rounds: with 5 boxes, place 5 is the first box again.
  const lastPlace = ROUNDS * available.length + Math.max(0, available.indexOf(wonBox));
  // `firstPlace` is the place of `lastBox` if all boxes are available. Otherwise the light may begin at another box.
  const firstPlace = lastBox - 1;
  // The higher the number of the first box, the earlier the light slows down.
  const slowStepCount = SLOW_STEPS + firstPlace;
  const lastFastPlace = lastPlace - slowStepCount;
  const steps: Step[] = [];
  let at = 0;
  for (let place = firstPlace; place <= lastPlace; place++) {
    steps.push({ box: available[place % available.length], at });
    const slowStepsSoFar = Math.max(0, place - lastFastPlace);
    at += STEP_MS + SLOWDOWN_MS * slowStepsSoFar;
  }
  return steps;
}
