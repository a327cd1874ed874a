import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';

/** What the court knows of one who serves the king. */
export interface GraceEntry {
  playerUid: number;
  name: string;
  posLv: number;
  power: number;
  /** Respects paid to the king. */
  rt: number;
  /** Above 0 when he has had his favour today. */
  gt: number;
  allGt: number;
  /** When he wrote to the king, in milliseconds, and what. */
  begTime: number;
  text: string;
}

export class BaseMinisterGraceData {
  respectTimes = 0;
  /** Favours that the king has granted today. */
  graceTimes = 0;
  mapGraceData: Record<string, GraceEntry> = {};

  getSurplusGraceValue(): number {
    return Math.max(numberSetting(Setting.FAVOURS_A_DAY) - this.graceTimes, 0);
  }

  /** Whether a lord may still get a favour today. */
  isGrace(uid: number): boolean {
    return !(this.mapGraceData[uid]?.gt > 0);
  }
}
