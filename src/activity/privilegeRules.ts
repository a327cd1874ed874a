import { ceilSafe } from '../core/num';

export enum Shortened {
  BUILDING = 0,
  RESEARCH = 1,
}

/** What is left of a time under the glory privilege. `cuts` names both shares in per cent. */
export function shortenedTime(seconds: number, cuts: string, which: Shortened): number {
  return ceilSafe((seconds * (100 - (Number(cuts.split(',')[which]) || 0))) / 100);
}
