import { DAY } from '../core/day';

/**
 * What a request about the king's missions asks for. Replies have the same numbers. The server sends `PROGRESS` and
 * `NEW_PLAN` to all players without a request.
 */
export enum KingMissionAsk {
  STATE,
  RANKING,
  PROGRESS,
  CLAIM,
  NEW_PLAN,
}

/**
 * A plan of the king's missions. The number of the cycle and the end of every plan are calculated with the `cycle` and
 * `period` of the first plan.
 */
interface Plan {
  id: number;
  /** Days after which the plans begin again. */
  cycle: number;
  start: number;
  /** Number of days for which the plan is announced before its missions start. */
  yugao: number;
  period: number;
}

/** Number of the current cycle, from 0. `days` have passed since the server was opened. */
export const phaseAt = ([first]: readonly Plan[], days: number): number => Math.floor(days / (first?.cycle || 1));

/** Value for a cycle (`phase`, from 0) from a list such as "1,2,3". All later cycles use the last value. */
export function inPhase(list: string | number, phase: number): number {
  const values = String(list).split(',');
  return Number(values[Math.min(phase, values.length - 1)]) || 0;
}

/** Start of a plan's missions. `opening` is the beginning of the day on which the server was opened. */
export const planStart = (plan: Plan, phase: number, opening: number): number =>
  opening + (phase * plan.cycle + plan.start + plan.yugao) * DAY;

export const planEnd = ([first]: readonly Plan[], start: number): number => start + (first?.period ?? 0) * DAY;
