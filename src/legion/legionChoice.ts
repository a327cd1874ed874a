import type { LegionListData } from './LegionListData';

/** A player who looks for a legion. */
interface Seeker {
  lv: number;
  power: number;
}

export const meetsLimits = ({ m_nLimitLv, m_nLimitPower }: LegionListData, { lv, power }: Seeker): boolean =>
  lv >= m_nLimitLv && power >= m_nLimitPower;

/** Legions whose name or tag contains any letter of the text, sorted by uid. */
export function search(rows: readonly LegionListData[], text: string): LegionListData[] {
  const letters = [...text];
  return rows
    .filter(({ m_strName, m_strFlagName }) =>
      letters.some((letter) => m_strName.includes(letter) || m_strFlagName.includes(letter)),
    )
    .sort((a, b) => a.m_nUID - b.m_nUID);
}

/**
 * The legion that a player joins automatically: of those that accept him at once, the one with the highest level, then
 * the one with the greatest power.
 */
export function bestLegion(
  rows: readonly LegionListData[],
  seeker: Seeker,
  hasRoom: (row: LegionListData) => boolean,
  powerOf: (uid: number) => number,
): LegionListData | null {
  let best: LegionListData | null = null;
  for (const row of rows) {
    const acceptsAtOnce = !row.m_bApplyApproval && hasRoom(row) && meetsLimits(row, seeker);
    if (!acceptsAtOnce) continue;
    const isBetter =
      !best || row.m_nLv > best.m_nLv || (row.m_nLv === best.m_nLv && powerOf(row.m_nUID) > powerOf(best.m_nUID));
    if (isBetter) best = row;
  }
  return best;
}
