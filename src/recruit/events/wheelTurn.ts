import { MAX_NUMBER } from './wheel';

/** Number of places over which the frame slows down. */
const SLOW_PLACES = 5;
const MS_SLOWER_PER_PLACE = 50;

interface Turn {
  /** Places on the wheel that the frame passes. `at` is the time since the start of the turn, in milliseconds. */
  visits: { place: number; at: number }[];
  /** Milliseconds from the start of this turn until the next turn may begin. */
  duration: number;
}

/**
 * Route of the frame that marks the drawn prize: from place `from` one full turn, then on to `place` (0 to 15). The
 * frame stays on each place for `msPerPlace`, and longer on the last ones, so that it slows down before it stops.
 */
export function turnTo(from: number, place: number, msPerPlace: number): Turn {
  const isAhead = place > from;
  const placesAfterTurn = isAhead ? place - from : place - from + MAX_NUMBER;
  const placesToPass = MAX_NUMBER + placesAfterTurn;
  const visits: Turn['visits'] = [];
  let time = 0;
  for (let passed = 0; passed <= placesToPass; passed++) {
    visits.push({ place: (from + passed) % MAX_NUMBER, at: time });
    const placesLeft = placesToPass - passed;
    const slowPlaces = Math.max(0, SLOW_PLACES - placesLeft);
    time += msPerPlace + slowPlaces * MS_SLOWER_PER_PLACE;
  }
  return { visits, duration: time };
}
