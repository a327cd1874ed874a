import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { MAX_NUMBER, type WheelRow } from './wheel';
import { numberedName } from '../../core/numberedName';

/** Time that the frame stays on each place of the wheel. */
const MS_PER_PLACE = 60;
const MS_PER_PLACE_OF_TEN = 30;
/** Width of the frame's border, which lies outside the marked prize. */
const FRAME_BORDER = 5;

/** The column `sort` numbers the places from 1. */
const placeOf = ({ sort }: WheelRow) => sort - 1;

/** The frame that moves around the wheel and stops at the drawn prizes. */
export class WheelFrame {
  /** Place of the prize that the frame marks now, from 0 to 15. */
  private m_curIdx = 0;

  constructor(private readonly view: UiOf<'RecruitLimitedTime/RecruitLimitedTime'>) {}

  /**
   * Moves the frame from one drawn prize to the next. For each of them, it turns around the wheel. `onStop` is called
   * at each prize, with the number of prizes that the frame has reached.
   */
  run(drawnPrizes: readonly WheelRow[], onStop: (count: number) => void): void {
    const msPerPlace = drawnPrizes.length === 1 ? MS_PER_PLACE : MS_PER_PLACE_OF_TEN;
    // All timers of the animation run side by side.
    const replacesEarlierTimers = false;
    let turnStart = 0;
    let framePlace = this.m_curIdx;
    for (const [i, prize] of drawnPrizes.entries()) {
      const { visits, duration } = turnTo(framePlace, placeOf(prize), msPerPlace);
      // `visits` are the places on the way to the prize, with the milliseconds (`at`) after which the frame is there.
      for (const { place, at } of visits) timer.once(turnStart + at, this, this.moveTo, [place], replacesEarlierTimers);
      const stopsAt = turnStart + visits.at(-1)!.at;
      timer.once(stopsAt, this, onStop, [i + 1], replacesEarlierTimers);
      turnStart += duration;
      framePlace = placeOf(prize);
    }
  }

  /** Ends the animation at a prize. */
  stopAt(prize: WheelRow): void {
    timer.clearAll(this);
    this.moveTo(placeOf(prize));
  }

  private moveTo(place: number): void {
    this.m_curIdx = place % MAX_NUMBER;
    const slot = this.view.getChild(numberedName('g', this.m_curIdx));
    this.view.getChild('g_select').setXY(slot.x - FRAME_BORDER, slot.y - FRAME_BORDER);
  }
}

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
