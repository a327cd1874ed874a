import { ComPublicData } from '../core/ComPublicData';
import { copyOf } from '../proto/codec';

/** One row of the report window. Arena, tower and pantheon battles use it. */
export interface ArenaReport {
  reUid: number;
  oppositeName: string;
  /** "true" if the player was the attacker. */
  challengeValid: string;
  /** "true" if the player won. */
  winValid: string;
  rankChange: number;
  /** Time of the battle, in milliseconds. */
  battleTime: number;
  lv: number;
  reportId: number;
  battleType: number;
  // The following fields exist only in tower reports.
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
