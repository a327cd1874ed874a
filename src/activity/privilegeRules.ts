import { ceilSafe } from '../core/num';

/** State of the glory privilege, which shortens building and research. */
export enum GloryState {
  /** The player can start his free trial. */
  NONE,
  TRIAL,
  /** The player has bought the privilege. */
  RUNNING,
  TRIAL_OVER,
}

export enum Shortened {
  BUILDING = 0,
  RESEARCH = 1,
}

/** Time for building or research with the glory privilege. `cuts` is "building,research": the reductions in percent. */
export function shortenedTime(seconds: number, cuts: string, which: Shortened): number {
  return ceilSafe((seconds * (100 - (Number(cuts.split(',')[which]) || 0))) / 100);
}
