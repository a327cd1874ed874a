import { keepRows } from '../core/keepRows';
import { LegionData } from './LegionData';
import type { LegionListData } from './LegionListData';

/**
 * The legions in the list of legions. Each keeps its row while the list is open, so that the player does not apply to
 * the wrong one. A dissolved legion keeps its row, too, and is grey there until the next search (`removeDissolved`).
 */
export class ListedLegions {
  /** All legions in the order of their rows. */
  rows: LegionListData[] = [];
  /**
   * The legions that the last search has found. Empty if it has found none or there was no search: then all are listed.
   */
  found: LegionListData[] = [];
  private dissolved = new Set<LegionListData>();
  /** The last received public data of all legions. `updateDissolved` compares it with the new one. */
  private publicData = LegionData.AllLegionSimpleInfo;

  /** The rows that are listed now. */
  get listed(): LegionListData[] {
    return this.found.length ? this.found : this.rows;
  }

  isDissolved(row: LegionListData): boolean {
    return this.dissolved.has(row);
  }

  /** Legions that the player can still join. */
  get existing(): LegionListData[] {
    return this.rows.filter((row) => !this.isDissolved(row));
  }

  /** Takes over all legions from the server. Those that are missing there have been dissolved. */
  receive(legions: LegionListData[]): void {
    this.rows = keepRows(this.rows, legions, ({ m_nUID }) => m_nUID);
    this.dissolved = new Set(this.rows.filter((row) => !legions.includes(row)));
    // The server has sent new objects for the same legions.
    const newRowOf = ({ m_nUID: uid }: LegionListData) => this.rows.find(({ m_nUID }) => m_nUID === uid)!;
    this.found = this.found.map(newRowOf);
  }

  /**
   * Between two such lists, the server only sends new public data of all legions. A legion that was in the previous
   * data but is missing now has been dissolved. A new legion may not be in the data yet.
   */
  updateDissolved(): void {
    const before = this.publicData;
    this.publicData = LegionData.AllLegionSimpleInfo;
    for (const row of this.rows) if (before[row.m_nUID] && !this.publicData[row.m_nUID]) this.dissolved.add(row);
  }

  /** Called before a search, which moves the rows anyway. */
  removeDissolved(): void {
    this.rows = this.existing;
  }
}
