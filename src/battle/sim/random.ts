import { BattleConfig } from './BattleConfig';

/** Returns the entry that a random number (0 to 9999) selects. */
export function randomOne<T>(list: readonly T[], random: number): T | undefined {
  return list.length > 0 ? list[Math.floor((random / BattleConfig.SKILL_PERCENT_D) * list.length)] : undefined;
}

/**
 * Returns several different entries, all selected by one random number: it gives a relative position in the list, and
 * the entry there is picked again and again from the remaining ones.
 */
export function randomN<T>(list: readonly T[], count: number, random: number): T[] | undefined {
  const wanted = Math.min(count, list.length);
  if (!(wanted > 0)) return undefined;
  const position = random / BattleConfig.SKILL_PERCENT_D;
  const remaining = [...list];
  const picked: T[] = [];
  // The last entry takes the place of each picked one.
  for (let k = 0; k < wanted; k++) {
    const at = Math.floor(position * remaining.length);
    picked.push(remaining[at]);
    remaining[at] = remaining[remaining.length - 1];
    remaining.pop();
  }
  return picked;
}
