import { ceilSafe } from '../core/num';

export enum Shortened {
  BUILDING = 0,
  RESEARCH = 1,
}

/** Time for building or research with the glory privilege. `cuts` is "building,research": the reductions in percent. */
export function shortenedTime(seconds: number, cuts: string, which: Shortened): number {
  return ceilSafe((seconds * (100 - (Number(cuts.split(',')[which]) || 0))) / 100);
}
