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
  return materials.map((one) => ({ ...one, itemID: materialOf(one.itemID, quality) }));
}

/**
 * Chooses the quality of each material. Without `beat`: the best one in which the player has enough of all materials.
 * With `beat`: for each material, the lowest one above `beat` in which he has enough of it.
 */
export function chooseMaterials(
  materials: readonly RewardItem[],
  best: number,
  ownedCount: CountOf,
  beat?: number,
): RewardItem[] {
  const enough = (one: RewardItem, quality: number) =>
    ownedCount(Number(materialOf(one.itemID, quality))) >= one.itemNum;
  const allowed = QUALITIES.filter((quality) => quality <= best);
  if (beat === undefined) {
    const common = allowed.findLast((quality) => materials.every((one) => enough(one, quality)));
    return withQuality(materials, common ?? 1);
  }
  return materials.map((one) => {
    const quality = allowed.find((step) => step > beat && enough(one, step));
    return quality ? { ...one, itemID: materialOf(one.itemID, quality) } : one;
  });
}

/**
 * Chances of the qualities in hundredths of a percent, 10000 in all. Lower qualities are rounded up, and the highest
 * one gets the rest.
 */
export function chancesInHundredths(
  weights: string,
  materials: readonly { quality: number; count: number }[],
): Record<number, number> {
  const shares = forgeChances(weights, materials);
  const highest = QUALITIES.findLast((quality) => shares[quality] > 0);
  let remaining = HUNDREDTHS_IN_ALL;
  return Object.fromEntries(
    QUALITIES.map((quality) => {
      const value =
        quality === highest ? remaining : Math.min(ceilSafe(shares[quality] * HUNDREDTHS_IN_ALL), remaining);
      remaining -= value;
      return [quality, value];
    }),
  );
}

/**
 * Sorts monster levels: first those that the player can attack, the highest first; then all others, the lowest first.
 */
export function sortDropLevels(levels: readonly number[], most: number): number[] {
  return [...levels].sort((a, b) => {
    if (a <= most !== b <= most) return a <= most ? -1 : 1;
    return a <= most ? b - a : a - b;
  });
}
