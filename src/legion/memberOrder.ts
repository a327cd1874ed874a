import type { LegionMemberData } from './LegionMemberData';
import type { LegionApplyData } from './legionRecords';

/** Sort direction: -1 descending, 1 ascending, 0 not sorted by this column. */
export type Direction = -1 | 0 | 1;
/** Arrow for the sort direction beside a column title, as numbers for the title's UI controller "status". */
enum SortPage {
  NONE,
  DESCENDING,
  ASCENDING,
}
export const sortPage = (direction: Direction = 0): number =>
  direction === -1 ? SortPage.DESCENDING : direction === 1 ? SortPage.ASCENDING : SortPage.NONE;

export type MemberKey = 'job' | 'lv' | 'pt' | 'gx' | 'online';

const by = (direction: Direction | undefined, a: number, b: number) => (direction ?? 0) * (a - b);

/**
 * Comparison function for members. Among members that are equal in the sorted columns, the one with uid `first` comes
 * first.
 */
export function memberOrder(keys: Partial<Record<MemberKey, Direction>>, first = 0) {
  return (a: LegionMemberData, b: LegionMemberData): number =>
    // A smaller number is a higher post.
    by(keys.job, b.m_nJob, a.m_nJob) ||
    by(keys.lv, a.m_nLevel, b.m_nLevel) ||
    by(keys.pt, a.m_nPower, b.m_nPower) ||
    by(keys.gx, a.m_nLegionMoney, b.m_nLegionMoney) ||
    by(keys.online, a.m_nState, b.m_nState) ||
    (a.m_nState ? 0 : by(keys.online, a.m_nLastLoginTime, b.m_nLastLoginTime)) ||
    Number(b.m_nUID === first) - Number(a.m_nUID === first) ||
    a.m_nJob - b.m_nJob ||
    b.m_nLevel - a.m_nLevel ||
    b.m_nPower - a.m_nPower ||
    b.m_nLegionMoney - a.m_nLegionMoney ||
    a.m_nUID - b.m_nUID;
}

/** Comparison function for the list of prestige: "pt" is last week's prestige, "gx" this week's. */
export function prestigeOrder(key: MemberKey, direction: Direction) {
  const value = (member: LegionMemberData) =>
    ({
      job: -member.m_nJob,
      lv: member.m_nLevel,
      pt: member.m_nLastWeekPrestige,
      gx: member.m_nCurPrestige,
      online: member.m_nState,
    })[key];
  return (a: LegionMemberData, b: LegionMemberData): number =>
    by(direction, value(a), value(b)) ||
    (key === 'online' && !a.m_nState ? by(direction, a.m_nLastLoginTime, b.m_nLastLoginTime) : 0) ||
    a.m_nJob - b.m_nJob ||
    b.m_nLevel - a.m_nLevel ||
    a.m_nUID - b.m_nUID;
}

export function applicantOrder(keys: Partial<Record<'lv' | 'pt', Direction>>) {
  return (a: LegionApplyData, b: LegionApplyData): number =>
    by(keys.lv, a.m_nLv, b.m_nLv) ||
    by(keys.pt, a.m_nPower, b.m_nPower) ||
    b.m_nLv - a.m_nLv ||
    b.m_nPower - a.m_nPower ||
    a.m_nUID - b.m_nUID;
}
