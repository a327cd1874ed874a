import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';

/** The court's record of a minister or city officer, as the server sends it. The king can favour these people. */
export interface GraceEntry {
  playerUid: number;
  name: string;
  posLv: number;
  power: number;
  /** How often the officer has paid his respects to the king. */
  rt: number;
  /** Above 0 when the king has favoured the officer today. */
  gt: number;
  allGt: number;
  /** Time of the officer's message to the king, in milliseconds; `text` is the message. */
  begTime: number;
  text: string;
}

export class BaseMinisterGraceData {
  respectTimes = 0;
  /** Number of favours that the king has granted today, to all officers together. */
  graceTimes = 0;
  mapGraceData: Record<string, GraceEntry> = {};

  getSurplusGraceValue(): number {
    return Math.max(numberSetting(Setting.FAVOURS_A_DAY) - this.graceTimes, 0);
  }

  /** Whether the king may still favour this officer today. */
  isGrace(uid: number): boolean {
    return !(this.mapGraceData[uid]?.gt > 0);
  }
}
