import { KingGift } from './giftRules';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import type { Reply } from '../proto/Proto';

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

/**
 * What the king and his officers do for each other each day: officers pay their respects and send him a message, he favours
 * a few of them.
 */
export class BaseMinisterGraceData {
  /** How often players have paid their respects to the king, on all days together. */
  respectTimes = 0;
  /** Number of favours that the king has granted today. Each one raises an officer by one rank. */
  graceTimes = 0;
  /** Records of the officers by their uid. */
  mapGraceData: Record<string, GraceEntry> = {};

  /**
   * Stores the numbers of respects and favours, and the records of officers. Returns the received records. A reply to
   * `KingGift.ALL` has everything, other replies have only what has changed.
   */
  store(reply: Reply<'ProtoCityPos_CityPosKingGiftReq'>): GraceEntry[] {
    const { type } = reply;
    const hasEverything = type === KingGift.ALL;
    if (hasEverything || type === KingGift.RESPECT) this.respectTimes = Number(reply.respectTimes);
    if (hasEverything || type === KingGift.FAVOUR) this.graceTimes = Number(reply.graceTimes);
    if (hasEverything) this.mapGraceData = {};
    const officers = readOfficers(reply.infos);
    for (const officer of officers) this.mapGraceData[officer.playerUid] = officer;
    return officers;
  }

  /** How many officers the king can still favour today. */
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

/** Reads the records of the officers. Returns an empty list when the text is not valid JSON. */
function readOfficers(text: string): GraceEntry[] {
  try {
    return Object.values((JSON.parse(text || '{}') as Record<string, GraceEntry> | null) ?? {});
  } catch {
    return [];
  }
}
