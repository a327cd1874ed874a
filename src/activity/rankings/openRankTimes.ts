import type { TableRows } from '../../core/TableRows';

// Times at which the rankings of a new server open and settle (their ranks become final). The server uses them to pay
// the rewards.

type RankTab = Pick<TableRows['OpenRank_1'], 'ranktype' | 'sort' | 'rankopen' | 'time'>;

type Times = Pick<RankTab, 'rankopen' | 'time'>;

/** Start and end of the event with the rankings. If `end` is not after `start`, the event has no end. */
interface Span {
  start: number;
  end: number;
}

export const spanOf = ({ startTime, endTime }: { startTime: number; endTime: number }): Span => ({
  start: startTime,
  end: endTime,
});

/**
 * A ranking settles (its ranks become final) this many seconds before its end, or before the end of the event if that
 * is earlier.
 */
const SETTLES_BEFORE = 3600;

export enum RankPhase {
  CLOSED,
  RUNS,
  SETTLED,
}

export const opensAt = ({ rankopen }: Pick<Times, 'rankopen'>, { start }: Span): number => start + rankopen;
export const settlesAt = (tab: Times, event: Span): number =>
  Math.min(opensAt(tab, event) + tab.time, event.end > event.start ? event.end : Infinity) - SETTLES_BEFORE;

export function rankPhase(tab: RankTab, event: Span, now: number): RankPhase {
  if (now < opensAt(tab, event)) return RankPhase.CLOSED;
  return now < settlesAt(tab, event) ? RankPhase.RUNS : RankPhase.SETTLED;
}

/** Sorts rankings: first the running ones, then those that open later, last those whose ranks are final. */
export function sortTab<T extends RankTab>(tabs: readonly T[], event: Span, now: number): T[] {
  const order = [RankPhase.RUNS, RankPhase.CLOSED, RankPhase.SETTLED];
  const orderOf = (tab: T) => order.indexOf(rankPhase(tab, event, now));
  return [...tabs].sort((a, b) => orderOf(a) - orderOf(b) || a.sort - b.sort);
}
