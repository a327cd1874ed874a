import { CharData } from '../../player/CharData';
import { EquipData } from '../EquipData';
import { POSITIONS } from '../lordSuits';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { affordableSteps } from '../../core/costs';
import { intensifySteps } from '../equipRules';
import { numberSetting } from '../../core/numberSetting';

// How far the player can raise the levels of the places of a suit now, such as weapon and helmet, and what this costs.

/** Numbers of levels that the buttons raise. `ALL` raises every place of the suit by a level. */
export const ONE = 1;
export const SEVERAL = 5;
export const ALL = 0;

/** Highest level that the player's own level allows for a place. */
export function highestPlaceLevel(): number {
  const levels = TemplateReader.getTemplateArray(TemplateReader.EQUIPPOSITION).map(({ lv }) => lv);
  return Math.min(numberSetting(Setting.LEVELS_PER_PLAYER_LEVEL) * CharData.lv, Math.max(...levels));
}

/** Number of levels that a button raises now, and their cost. `button` is `ONE`, `SEVERAL` or `ALL`. */
export function upgradeFor(suit: number, place: number, button: number): { count: number; cost: string } {
  if (button !== ALL) return upgradeOf(suit, [place], button);
  const hasPiece = (position: number) => !!EquipData.inst.getCurSuitEquip(suit, position);
  return upgradeOf(suit, POSITIONS.filter(hasPiece), 1);
}

/** Number of levels that the player can pay if each of these places shall rise by `levelsToAdd`, and their cost. */
function upgradeOf(suit: number, places: readonly number[], levelsToAdd: number): { count: number; cost: string } {
  const levels = Object.fromEntries(places.map((place) => [place, EquipData.inst.getCurSuitIntensify(suit, place)]));
  const nextLevel = 1 + Math.min(...Object.values(levels));
  // The price of the next level is always shown: the server checks whether the player may have it.
  const highestLevel = Math.max(highestPlaceLevel(), nextLevel);
  const findRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.EQUIPPOSITION, id);
  return affordableSteps(...intensifySteps({ suit, levels, places, levelsToAdd, highestLevel }, findRow));
}
