import { ceilSafe } from '../../core/num';
import type { RewardItem } from '../BagItem';
import { forgeChances } from '../equipRules';

type Held = (id: number) => number;

export const QUALITIES = [1, 2, 3, 4, 5, 6] as const;
const WHOLE = 10000;

/** The same material in another quality, which is its last digit. */
export function materialOf(id: number | string, quality: number): string {
  return String(id).replace(/\d$/, String(quality));
}

/** The same piece in another quality, which is its second digit. */
export function pieceOf(id: number | string, quality: number): number {
  return Number(String(id).replace(/^(\d)\d/, `$1${quality}`));
}

export function withQuality(materials: readonly RewardItem[], quality: number): RewardItem[] {
  return materials.map((one) => ({ ...one, itemID: materialOf(one.itemID, quality) }));
}

/** For materials named by their base: the best quality that all are held in. Above a quality to beat: for each the lowest one at hand. */
export function chooseMaterials(
  materials: readonly RewardItem[],
  best: number,
  held: Held,
  beat?: number,
): RewardItem[] {
  const enough = (one: RewardItem, quality: number) => held(Number(materialOf(one.itemID, quality))) >= one.itemNum;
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

/** The chances of the qualities in hundredths of a percent, 10000 in all: lower ones are rounded up, the highest takes the rest. */
export function chancesInHundredths(
  weights: string,
  materials: readonly { quality: number; count: number }[],
): Record<number, number> {
  const shares = forgeChances(weights, materials);
  const highest = QUALITIES.findLast((quality) => shares[quality] > 0);
  let left = WHOLE;
  return Object.fromEntries(
    QUALITIES.map((quality) => {
      const value = quality === highest ? left : Math.min(ceilSafe(shares[quality] * WHOLE), left);
      left -= value;
      return [quality, value];
    }),
  );
}

/** Levels that the player can attack first, the highest ahead; then the others, the lowest ahead. */
export function sortDropLevels(levels: readonly number[], most: number): number[] {
  return [...levels].sort((a, b) => {
    if (a <= most !== b <= most) return a <= most ? -1 : 1;
    return a <= most ? b - a : a - b;
  });
}
