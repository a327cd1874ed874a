/** Rules of tactics that client and game server share. */

export interface Step {
  tid: number;
  lv: number;
  star: number;
}

/** Key of an upgrade step in its table: tactic, level and star in one text. */
export function stepKey({ tid, lv, star }: Step): string {
  return `${tid}${lv}${star}`;
}

/** The next upgrade step: the next star, or the first step of the next level. */
export function nextStep<R extends { star_max: number | string }>(
  now: Step,
  find: (key: string) => R | undefined,
): (Step & { row: R }) | undefined {
  const presentRow = find(stepKey(now));
  if (!presentRow) return undefined;
  const { tid, lv, star } = now;
  const isStarLeft = star < Number(presentRow.star_max);
  const next = isStarLeft ? { tid, lv, star: star + 1 } : { tid, lv: lv + 1, star: 0 };
  const row = find(stepKey(next));
  return row && { ...next, row };
}

/** Id of the tactic to which a site belongs: 1003 is the third site of the tactic 1000. */
export function tacticOf(site: number): number {
  return 1000 * Math.floor(site / 1000);
}

/** Id of the first, second, … fifth site of a tactic (`siteNumber` 1 to 5). */
export function siteId(tactic: number, siteNumber: number): number {
  return tactic + siteNumber;
}

/**
 * Bonus in percent of a hero or troop type on a site of a tactic. `stars` comes from its stars, `additions` from the
 * conditions that it meets, both in ten-thousandths.
 */
export function sitePercent(stars: number, additions: number): number {
  return Math.round((100 * (10000 + stars) * (10000 + additions)) / 1e8);
}

/**
 * Factor for the attributes that a site of a tactic gives. `duty` is the unit's bonus in percent, `addition` the bonus
 * of the tactic's level in ten-thousandths.
 */
export function grantFactor(duty: number, addition = 0): number {
  return ((duty / 100) * Math.round((10000 + addition) / 100)) / 100;
}
