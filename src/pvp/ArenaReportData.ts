import { ComPublicData } from '../core/ComPublicData';
import { copyOf } from '../proto/codec';

/** One battle as the report window shows it; the tower and the pantheon bring theirs too. */
export interface ArenaReport {
  reUid: number;
  oppositeName: string;
  /** "true": the player attacked. */
  challengeValid: string;
  /** "true": the player won. */
  winValid: string;
  rankChange: number;
  /** Milliseconds. */
  battleTime: number;
  lv: number;
  reportId: number;
  battleType: number;
  // Of the tower.
  icon?: number;
  layer?: number;
  brief?: string;
  index?: number;
}

type Entry = Omit<ArenaReport, 'battleTime' | 'index'> & { battTime: bigint | number; index?: bigint | number };

export const arenaReports = (list: readonly Entry[]): ArenaReport[] =>
  list.map((sent) => {
    const { battTime, index, ...entry } = copyOf(sent);
    return {
      ...entry,
      lv: entry.lv || 1,
      battleTime: Number(battTime),
      ...(index !== undefined && { index: Number(index) }),
    };
  });

export class ArenaReportData extends ComPublicData {
  m_battlerReport: ArenaReport[] = [];
}
