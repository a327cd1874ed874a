import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';

/**
 * Data of a minister or city officer, as the server sends it. When the king favours an officer, his rank rises by one.
 */
export interface GraceEntry {
  playerUid: number;
  name: string;
  posLv: number;
  power: number;
  /** How often the officer has paid his respects to the king. */
  rt: number;
  /** Above 0 if the king has already favoured the officer today, that is, raised his rank. */
  gt: number;
  allGt: number;
  /** Time of the officer's message to the king, in milliseconds; `text` is the message. */
  begTime: number;
  text: string;
}

export class BaseMinisterGraceData {
  respectTimes = 0;
  /** Number of favours that the king has granted today. Each one raises an officer by one rank. */
  graceTimes = 0;
  mapGraceData: Record<string, GraceEntry> = {};

  getSurplusGraceValue(): number {
    return Math.max(numberSetting(Setting.FAVOURS_A_DAY) - this.graceTimes, 0);
  }

  /** Whether the king can still favour this officer today, that is, raise his rank. */
  isGrace(uid: number): boolean {
    return !this.isFavouredToday(uid);
  }

  isFavouredToday(uid: number): boolean {
    return this.mapGraceData[uid]?.gt > 0;
  }
}
