/** Rules of heroes that the game server keeps too. */

/** The server counts a skill's levels as far as heroes' levels go; the player sees one for every few of those. */
export const SKILL_GRADE = 5;
/** The highest level of a skill that the player sees. */
export const SKILL_TOP = 12;

export function shownSkillLevel(counted: number): number {
  return counted > 0 ? Math.floor((counted - 1) / SKILL_GRADE) + 1 : 0;
}

/** Where the counted levels of a shown level begin. */
export function countedSkillLevel(shown: number): number {
  return (shown - 1) * SKILL_GRADE + 1;
}

/** The items for a shown level, from what is counted now: each counted level has its price ("type:item:count"), the first is free. */
export function skillPrice(shown: number, counted: number, priceOf: (level: number) => string): { item: number; count: number } {
  const top = countedSkillLevel(shown);
  let count = 0;
  for (let level = top; level > Math.max(top - SKILL_GRADE, counted, 1); level--) count += Number(priceOf(level).split(':')[2]) || 0;
  return { item: Number(priceOf(top).split(':')[1]) || 0, count };
}
