import type { TableRows } from '../../core/TableRows';

// When the rankings of a new server open and settle; the server pays by the same clock.

type RankTab = Pick<TableRows['OpenRank_1'], 'ranktype' | 'sort' | 'rankopen' | 'time'>;

type Times = Pick<RankTab, 'rankopen' | 'time'>;

/** When the event runs that holds the rankings; only an end after its start is one. */
interface Span {
  start: number;
  end: number;
}

export const spanOf = ({ startTime, endTime }: { startTime: number; endTime: number }): Span => ({
  start: startTime,
  end: endTime,
});

/** Of the end that the table names, or that of the event where it comes first. */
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

/** Those that run first, then those to come, at last those that have settled. */
export function sortTab<T extends RankTab>(tabs: readonly T[], event: Span, now: number): T[] {
  const order = [RankPhase.RUNS, RankPhase.CLOSED, RankPhase.SETTLED];
  const rank = (tab: T) => order.indexOf(rankPhase(tab, event, now));
  return [...tabs].sort((a, b) => rank(a) - rank(b) || a.sort - b.sort);
}
