import { numberSetting } from '../core/numberSetting';
import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';

const MOST_WITHOUT_WINDOW_SETTING = 100145;

/** How many times the player can make an exchange now. */
export function mostExchanges({ cost, left }: { cost: string; left: number }): number {
  return splitList(cost).reduce((most, item) => {
    const [, id, requiredCount] = item.split(':').map(Number);
    return Math.min(most, Math.floor(CharData.getResValue(id) / requiredCount));
  }, left);
}

/** Whether to ask the player for a count. If only a few exchanges are possible, one is sent without asking. */
export const needsWindow = (most: number): boolean => most > numberSetting(MOST_WITHOUT_WINDOW_SETTING);
