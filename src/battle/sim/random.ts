import { BattleConfig } from './BattleConfig';

/** The entry that a number drawn from the battle's list stands for. */
export function randomOne<T>(list: readonly T[], random: number): T | undefined {
  return list.length > 0 ? list[Math.floor((random / BattleConfig.SKILL_PERCENT_D) * list.length)] : undefined;
}

/** Several different entries, all chosen by one number. */
export function randomN<T>(list: readonly T[], count: number, random: number): T[] | undefined {
  const wanted = Math.min(count, list.length);
  if (!(wanted > 0)) return undefined;
  const share = random / BattleConfig.SKILL_PERCENT_D;
  const left = [...list];
  const picked: T[] = [];
  for (let k = 0; k < wanted; k++) {
    const at = Math.floor(share * left.length);
    picked.push(left[at]);
    left[at] = left[left.length - 1];
    left.pop();
  }
  return picked;
}
