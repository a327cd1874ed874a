/** Rules of tactics that the game server keeps too. */

export interface Step {
  tid: number;
  lv: number;
  star: number;
}

/** The row of a step: tactic, level and star written together. */
export function stepKey({ tid, lv, star }: Step): string {
  return `${tid}${lv}${star}`;
}

/** The next star, or the first step of the next level. */
export function nextStep<R extends { star_max: number | string }>(
  now: Step,
  find: (key: string) => R | undefined,
): (Step & { row: R }) | undefined {
  const current = find(stepKey(now));
  if (!current) return undefined;
  const { tid, lv, star } = now;
  const next = star < Number(current.star_max) ? { tid, lv, star: star + 1 } : { tid, lv: lv + 1, star: 0 };
  const row = find(stepKey(next));
  return row && { ...next, row };
}

export function tacticOf(site: number): number {
  return 1000 * Math.floor(site / 1000);
}

/** How well somebody serves on a site, by his stars and by what the conditions that he meets add, both per 10000. */
export function dutyPercent(stars: number, additions: number): number {
  return Math.round((100 * (10000 + stars) * (10000 + additions)) / 1e8);
}

/** The share of its attributes that a site gives: who serves there, and the level of the tactic (`addition` per 10000). */
export function grantFactor(duty: number, addition = 0): number {
  return ((duty / 100) * Math.round((10000 + addition) / 100)) / 100;
}
