import { ComPublicData } from '../../core/ComPublicData';
import { copyOf } from '../../proto/codec';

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

/** A report as the server sends it. */
type SentReport = Omit<ArenaReport, 'battleTime' | 'index'> & { battTime: bigint | number; index?: bigint | number };

/** Converts the reports of the server for the report window. */
export const arenaReports = (list: readonly SentReport[]): ArenaReport[] =>
  list.map((sent) => {
    const { battTime, index, ...report } = copyOf(sent);
    return {
      ...report,
      lv: report.lv || 1,
      battleTime: Number(battTime),
      ...(index !== undefined && { index: Number(index) }),
    };
  });

export class ArenaReportData extends ComPublicData {
  m_battlerReport: ArenaReport[] = [];
}
