import type { UiButton } from '../engine/ui/UiButton';
import type { LegionMemberData } from './LegionMemberData';
import type { LegionApplyData } from './legionRecords';

export const DESCENDING = -1;
export const ASCENDING = 1;
/** Sort direction of a column; 0 if the list is not sorted by it. */
export type Direction = typeof DESCENDING | 0 | typeof ASCENDING;
/** Arrow for the sort direction beside a column title, as numbers for the title's UI controller "status". */
enum SortPage {
  NONE,
  DESCENDING,
  ASCENDING,
}
export function sortPage(direction: Direction = 0): number {
  if (!direction) return SortPage.NONE;
  return direction === DESCENDING ? SortPage.DESCENDING : SortPage.ASCENDING;
}

/** Columns by which members can be sorted: post, level, power ("pt"), contribution ("gx") and last login. */
export type MemberKey = 'job' | 'lv' | 'pt' | 'gx' | 'online';

/** Compares two values of a column; 0 if the list is not sorted by it. */
const by = (direction: Direction | undefined, a: number, b: number) => (direction ?? 0) * (a - b);

type SortedColumns = Partial<Record<MemberKey, Direction>>;

/**
 * Comparison function for members: by the columns that the player has chosen. Among equal members, the one with uid
 * `first` comes first, then the most important one.
 */
export function memberOrder(columns: SortedColumns, first = 0) {
  const isFirst = ({ m_nUID }: LegionMemberData) => Number(m_nUID === first);
  return (a: LegionMemberData, b: LegionMemberData): number =>
    byColumns(columns, a, b) || isFirst(b) - isFirst(a) || byImportance(a, b);
}

/**
 * Compares members by post, level, power, merit (`gx`) and last login. Columns without a sort direction don't count.
 */
function byColumns(directions: SortedColumns, a: LegionMemberData, b: LegionMemberData): number {
  return (
    // A smaller number is a higher post.
    by(directions.job, b.m_nJob, a.m_nJob) ||
    by(directions.lv, a.m_nLevel, b.m_nLevel) ||
    by(directions.pt, a.m_nPower, b.m_nPower) ||
    by(directions.gx, a.m_nLegionMoney, b.m_nLegionMoney) ||
    byLastLogin(directions.online, a, b)
  );
}

/** The member with the higher post comes first, then the one with the higher level, power or contribution. */
function byImportance(a: LegionMemberData, b: LegionMemberData): number {
  return (
    a.m_nJob - b.m_nJob ||
    b.m_nLevel - a.m_nLevel ||
    b.m_nPower - a.m_nPower ||
    b.m_nLegionMoney - a.m_nLegionMoney ||
    a.m_nUID - b.m_nUID
  );
}

/** Members who are online count as the latest. */
function byLastLogin(direction: Direction | undefined, a: LegionMemberData, b: LegionMemberData): number {
  const byOnline = by(direction, a.m_nState, b.m_nState);
  const areBothOnline = !byOnline && a.m_nState > 0;
  return byOnline || (areBothOnline ? 0 : by(direction, a.m_nLastLoginTime, b.m_nLastLoginTime));
}

/**
 * Comparison function for the list of prestige. The columns are post, level (`lv`), last week's prestige (`pt`), this
 * week's (`gx`) and last login.
 */
export function prestigeOrder(key: MemberKey, direction: Direction) {
  const compareByKey = (a: LegionMemberData, b: LegionMemberData): number => {
    // A smaller number is a higher post.
    if (key === 'job') return by(direction, b.m_nJob, a.m_nJob);
    if (key === 'lv') return by(direction, a.m_nLevel, b.m_nLevel);
    if (key === 'pt') return by(direction, a.m_nLastWeekPrestige, b.m_nLastWeekPrestige);
    if (key === 'gx') return by(direction, a.m_nCurPrestige, b.m_nCurPrestige);
    return byLastLogin(direction, a, b);
  };
  return (a: LegionMemberData, b: LegionMemberData): number =>
    compareByKey(a, b) || a.m_nJob - b.m_nJob || b.m_nLevel - a.m_nLevel || a.m_nUID - b.m_nUID;
}

/** Comparison function for applicants. The stronger one comes first among those that are equal in the sorted column. */
export function applicantOrder(keys: Partial<Record<'lv' | 'pt', Direction>>) {
  return (a: LegionApplyData, b: LegionApplyData): number =>
    by(keys.lv, a.m_nLv, b.m_nLv) ||
    by(keys.pt, a.m_nPower, b.m_nPower) ||
    b.m_nLv - a.m_nLv ||
    b.m_nPower - a.m_nPower ||
    a.m_nUID - b.m_nUID;
}

/** The direction after another tap on the same column title. */
export const reversed = (direction?: Direction): Direction => (direction === ASCENDING ? DESCENDING : ASCENDING);

/** Shows the sort direction beside a column title. */
export function markSortKey(button: UiButton<'Common/sort_key'>, direction: Direction = 0): void {
  button.setPage('status', sortPage(direction));
}
