import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';

const WINDOW = 930070;

/** The rebate for players who have come back. */
export class ActivityBackMVLogic {
  static showBackMV(): boolean {
    const [from, to] = TemplateReader.getGameConfig(WINDOW).split(',').map(Number);
    return from <= CharData.time && CharData.time <= to;
  }
}
