import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { LEVIES, type Levy } from './levyRules';

interface LevyInfo {
  /** Number of levies (collections of food or silver) that the player has paid for today. */
  value: number;
  /** Price of the next paid levy in gold. */
  cost: number;
  freeCount: number;
}

/**
 * Remaining levies (collections of food or silver), and the chance of a critical levy, which yields a multiple of the
 * normal amount.
 */
export class TaxesData {
  nCurPoint = 0;
  nInitPoint = 0;
  /** Id of the text that describes the chance of a critical levy. */
  nLanguageID: TextId = 0;
  /** Time when free levies are available again, in server seconds. */
  nestResetTime = 0;
  mapInfo: Record<string, LevyInfo> = {};

  getFreeValue(kind: string): number {
    return this.mapInfo[kind]?.freeCount ?? 0;
  }

  /** Number of paid levies that the player can still use today. */
  getValue(kind: Levy): number {
    const vip = TemplateReader.getTemplateById(TemplateReader.VIP, CharData.vipLv);
    return (vip?.[LEVIES[kind].paidTimes] ?? 0) - (this.mapInfo[kind]?.value ?? 0);
  }

  getCost(kind: string): number {
    return this.mapInfo[kind]?.cost ?? 0;
  }
}
