import { ceilSafe } from '../../core/num';
import type { RewardItem } from '../BagItem';
import { forgeChances } from '../equipRules';

type CountOf = (id: number) => number;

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

/** Whether the player has enough of a material in this quality. */
function isEnough({ itemID, itemNum }: RewardItem, quality: number, ownedCount: CountOf): boolean {
  return ownedCount(Number(materialOf(itemID, quality))) >= itemNum;
}

/**
 * The materials in the best quality, at most `best`, in which the player has enough of all; in the lowest quality if
 * there is none.
 */
export function inBestCommonQuality(materials: readonly RewardItem[], best: number, ownedCount: CountOf): RewardItem[] {
  const common = QUALITIES.findLast(
    (quality) => quality <= best && materials.every((material) => isEnough(material, quality, ownedCount)),
  );
  return withQuality(materials, common ?? 1);
}

/**
 * Each material in the lowest quality above `qualityToExceed`, and at most `best`, in which the player has enough of it.
 * A material stays unchanged if there is none.
 */
export function inLowestQualityAbove(
  qualityToExceed: number,
  materials: readonly RewardItem[],
  best: number,
  ownedCount: CountOf,
): RewardItem[] {
  const allowedQualities = QUALITIES.filter((quality) => quality > qualityToExceed && quality <= best);
  return materials.map((material) => {
    const lowest = allowedQualities.find((quality) => isEnough(material, quality, ownedCount));
    return lowest ? { ...material, itemID: materialOf(material.itemID, lowest) } : material;
  });
}

/**
 * Chances of the qualities in hundredths of a percent. Lower qualities are rounded up, and the highest one gets the
 * rest, so that the shown chances are 100% together: three equal ones are 33.34%, 33.34% and 33.32%.
 */
export function chancesInHundredths(
  weights: string,
  materials: readonly { quality: number; count: number }[],
): Record<number, number> {
  const chances = forgeChances(weights, materials);
  const highestPossible = QUALITIES.findLast((quality) => chances[quality] > 0);
  const shownChances: Record<number, number> = {};
  let remaining = HUNDREDTHS_IN_ALL;
  for (const quality of QUALITIES) {
    const roundedUp = ceilSafe(chances[quality] * HUNDREDTHS_IN_ALL);
    shownChances[quality] = quality === highestPossible ? remaining : Math.min(roundedUp, remaining);
    remaining -= shownChances[quality];
  }
  return shownChances;
}
