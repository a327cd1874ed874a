import { DAY } from '../core/day';

/** A plan of the king's missions. The cycle and the length of the first one count for all. */
interface Plan {
  id: number;
  /** Days until all plans come again. */
  cycle: number;
  start: number;
  /** Days on which it is only announced. */
  yugao: number;
  period: number;
}

/** `days` since the server was opened. */
export const phaseAt = ([first]: readonly Plan[], days: number): number => Math.floor(days / (first?.cycle || 1));

/** From a list with a value for each phase; later ones keep the last. */
export function inPhase(list: string | number, phase: number): number {
  const values = String(list).split(',');
  return Number(values[Math.min(phase, values.length - 1)]) || 0;
}

/** `opening`: the midnight before the server was opened. */
export const planStart = (plan: Plan, phase: number, opening: number): number =>
  opening + (phase * plan.cycle + plan.start + plan.yugao) * DAY;

export const planEnd = ([first]: readonly Plan[], start: number): number => start + (first?.period ?? 0) * DAY;
