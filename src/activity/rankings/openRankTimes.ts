import type { TableRows } from '../../core/TableRows';

// When the rankings of a new server open and settle; the server pays by the same clock.

type RankTab = Pick<TableRows['OpenRank_1'], 'ranktype' | 'sort' | 'rankopen' | 'time'>;

type Times = Pick<RankTab, 'rankopen' | 'time'>;

/** Of the end that the table names. */
const SETTLES_BEFORE = 3600;

export enum RankPhase {
  CLOSED,
  RUNS,
  SETTLED,
}

export const opensAt = ({ rankopen }: Pick<Times, 'rankopen'>, start: number): number => start + rankopen;
export const settlesAt = (tab: Times, start: number): number => opensAt(tab, start) + tab.time - SETTLES_BEFORE;

export function rankPhase(tab: RankTab, start: number, now: number): RankPhase {
  if (now < opensAt(tab, start)) return RankPhase.CLOSED;
  return now < settlesAt(tab, start) ? RankPhase.RUNS : RankPhase.SETTLED;
}

/** Those that run first, then those to come, at last those that have settled. */
export function sortTab<T extends RankTab>(tabs: readonly T[], start: number, now: number): T[] {
  const order = [RankPhase.RUNS, RankPhase.CLOSED, RankPhase.SETTLED];
  const rank = (tab: T) => order.indexOf(rankPhase(tab, start, now));
  return [...tabs].sort((a, b) => rank(a) - rank(b) || a.sort - b.sort);
}
