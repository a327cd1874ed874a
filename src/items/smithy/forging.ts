import { ceilSafe } from '../../core/num';
import type { RewardItem } from '../BagItem';
import { forgeChances } from '../equipRules';

type CountOf = (id: number) => number;
/** Whether the player has enough of a material in this quality. */
type IsEnough = (material: RewardItem, quality: number) => boolean;

export const QUALITIES = [1, 2, 3, 4, 5, 6] as const;
const HUNDREDTHS_IN_ALL = 10000;

/** Id of the same material in another quality. The last digit of the id is the quality. */
export function materialOf(id: number | string, quality: number): string {
  return String(id).replace(/\d$/, String(quality));
}

/** Id of the same piece in another quality. The second digit of the id is the quality. */
export function pieceOf(id: number | string, quality: number): number {
  return Number(String(id).replace(/^(\d)\d/, `$1${quality}`));
}

export function withQuality(materials: readonly RewardItem[], quality: number): RewardItem[] {
  return materials.map((material) => ({ ...material, itemID: materialOf(material.itemID, quality) }));
}

/**
 * Chooses the quality of each material, at most `best`. Without `qualityToExceed`: the best quality in which the player
 * has enough of all materials. With it: for each material, the lowest higher quality in which he has enough of it.
 */
export function chooseMaterials(
  materials: readonly RewardItem[],
  best: number,
  ownedCount: CountOf,
  qualityToExceed?: number,
): RewardItem[] {
  const isEnough: IsEnough = ({ itemID, itemNum }, quality) =>
    ownedCount(Number(materialOf(itemID, quality))) >= itemNum;
  const allowedQualities = QUALITIES.filter((quality) => quality <= best);
  if (qualityToExceed === undefined) return inBestCommonQuality(materials, allowedQualities, isEnough);
  const higherQualities = allowedQualities.filter((quality) => quality > qualityToExceed);
  return materials.map((material) => inLowestQuality(material, higherQualities, isEnough));
}

/** The materials in the best quality in which the player has enough of all, or in the lowest one if there is none. */
function inBestCommonQuality(
  materials: readonly RewardItem[],
  qualities: readonly number[],
  isEnough: IsEnough,
): RewardItem[] {
  const common = qualities.findLast((quality) => materials.every((material) => isEnough(material, quality)));
  return withQuality(materials, common ?? 1);
}

/** The material in the lowest of these qualities in which the player has enough of it. Unchanged if there is none. */
function inLowestQuality(material: RewardItem, qualities: readonly number[], isEnough: IsEnough): RewardItem {
  const lowest = qualities.find((quality) => isEnough(material, quality));
  return lowest ? { ...material, itemID: materialOf(material.itemID, lowest) } : material;
}

/**
 * Chances of the qualities in hundredths of a percent. Lower qualities are rounded up, and the highest one gets the
 * rest, so that the shown chances are 100% together.
 */
export function chancesInHundredths(
  weights: string,
  materials: readonly { quality: number; count: number }[],
): Record<number, number> {
  const chances = forgeChances(weights, materials);
  const highestPossible = QUALITIES.findLast((quality) => chances[quality] > 0);
  let remaining = HUNDREDTHS_IN_ALL;
  return Object.fromEntries(
    QUALITIES.map((quality) => {
      const roundedUp = Math.min(ceilSafe(chances[quality] * HUNDREDTHS_IN_ALL), remaining);
      const shown = quality === highestPossible ? remaining : roundedUp;
      remaining -= shown;
      return [quality, shown];
    }),
  );
}

/**
 * Sorts monster levels: first those that the player can attack, the highest first; then all others, the lowest first.
 */
export function sortDropLevels(levels: readonly number[], highestAttackable: number): number[] {
  const canAttack = (level: number) => level <= highestAttackable;
  return [...levels].sort((a, b) => {
    if (canAttack(a) !== canAttack(b)) return canAttack(a) ? -1 : 1;
    return canAttack(a) ? b - a : a - b;
  });
}
