import { BattleConfig } from './BattleConfig';

/** Returns the entry that a random number (0 to 9999) selects. */
export function randomOne<T>(list: readonly T[], random: number): T | undefined {
  return list.length > 0 ? list[Math.floor((random / BattleConfig.SKILL_PERCENT_D) * list.length)] : undefined;
}

/**
 * Returns several different entries, selected by only one random number (0 to 9999): with 5000, each pick takes the
 * entry in the middle of the remaining ones.
 */
export function randomN<T>(list: readonly T[], count: number, random: number): T[] | undefined {
  const wanted = Math.min(count, list.length);
  if (!(wanted > 0)) return undefined;
  const relativePosition = random / BattleConfig.SKILL_PERCENT_D;
  const remaining = [...list];
  const picked: T[] = [];
  while (picked.length < wanted) {
    const index = Math.floor(relativePosition * remaining.length);
    picked.push(remaining[index]);
    // The last entry takes the place of the picked one.
    remaining[index] = remaining[remaining.length - 1];
    remaining.pop();
  }
  return picked;
}
