// Levels and prices of hero skills. Client and game server share these rules.
//
// The server counts a skill's levels up to the highest hero level. The player sees fewer: each shown level contains
// five server levels. Shown level 3, for example, begins with server level 11.

/**
 * Server levels per shown skill level. The server counts skill levels up to the highest hero level; the player sees
 * fewer.
 */
export const SERVER_LEVELS_PER_LEVEL = 5;

/** The highest level of a skill that the player sees. */
export const SKILL_TOP = 12;

export function shownSkillLevel(counted: number): number {
  return counted > 0 ? Math.floor((counted - 1) / SERVER_LEVELS_PER_LEVEL) + 1 : 0;
}

/** The first server level of a shown skill level. */
export function firstServerLevel(shown: number): number {
  return (shown - 1) * SERVER_LEVELS_PER_LEVEL + 1;
}

/** The lowest server level that has a price. */
const FIRST_PRICED_LEVEL = 2;

/**
 * Price of raising a skill to the level `shownLevel`, which players see. The server divides each of these levels into
 * five smaller ones. `priceOf` returns the price of such a server level: "type:item:count".
 */
export function skillPrice(
  shownLevel: number,
  presentServerLevel: number,
  priceOf: (serverLevel: number) => string,
): { item: number; count: number } {
  // Level 3 begins with server level 11: a skill with server level 8 pays for 9, 10 and 11.
  const last = firstServerLevel(shownLevel);
  const first = Math.max(last - SERVER_LEVELS_PER_LEVEL + 1, presentServerLevel + 1, FIRST_PRICED_LEVEL);
  let count = 0;
  for (let serverLevel = first; serverLevel <= last; serverLevel++) count += readPrice(priceOf(serverLevel)).count;
  return { item: readPrice(priceOf(last)).item, count };
}

/**
 * All levels to which a skill can rise now, with their costs. The server divides each level that players see into five
 * smaller ones: `level` is the first of them, for example 11 for level 3. `costOf` also gets the server level before,
 * because a skill that already has some of the five pays less.
 */
export function skillSteps(
  serverLevel: number,
  heroLevel: number,
  costOf: (shownLevel: number, serverLevelBefore: number) => string,
): { level: number; cost: string }[] {
  const steps: { level: number; cost: string }[] = [];
  const presentLevel = shownSkillLevel(serverLevel);
  const isLocked = presentLevel === 0;
  if (isLocked) return steps;
  // The server level of a skill cannot exceed the hero's level.
  const highestLevel = Math.min(SKILL_TOP, shownSkillLevel(heroLevel));
  let serverLevelBefore = serverLevel;
  for (let shownLevel = presentLevel + 1; shownLevel <= highestLevel; shownLevel++) {
    const newServerLevel = firstServerLevel(shownLevel);
    steps.push({ level: newServerLevel, cost: costOf(shownLevel, serverLevelBefore) });
    serverLevelBefore = newServerLevel;
  }
  return steps;
}

function readPrice(price: string): { item: number; count: number } {
  const [, item, count] = price.split(':');
  return { item: Number(item) || 0, count: Number(count) || 0 };
}
