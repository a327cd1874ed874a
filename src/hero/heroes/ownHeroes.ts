import type { HeroDataClass } from './HeroDataClass';

type Id = number | string;

/** The player's strongest heroes. Most red dots appear only for them. */
export const STRONGEST_HEROES = 5;

/** The heroes that the player owns, by template id. */
export const heroesById: Record<string, HeroDataClass> = {};

export function getHeroById(heroId: Id): HeroDataClass | undefined {
  return heroesById[heroId];
}

/**
 * Data of a hero that the player owns, else null. A hero without a uid does not count: only his attributes have arrived
 * so far.
 */
export function getHeroAttributes(heroId: Id): HeroDataClass | null {
  const hero = heroesById[heroId];
  return hero?.uid ? hero : null;
}

export function getHeroByUid(uid: Id): HeroDataClass | undefined {
  const wanted = Number(uid);
  return wanted > 0 ? Object.values(heroesById).find((hero) => hero.uid === wanted) : undefined;
}

export function HeroUidToId(uid: Id): number {
  return getHeroByUid(uid)?.id ?? 0;
}

export function HeroIdToUId(heroId: Id): number {
  return heroesById[heroId]?.uid ?? 0;
}

export function getHeroNum(): number {
  return Object.values(heroesById).filter((hero) => hero.uid).length;
}

/** Filters heroes by job and country; 0 means any. */
export function getHeroByJob(job: Id, heroes: HeroDataClass[], country: Id): HeroDataClass[] {
  return heroes.filter((hero) => {
    const hasJob = !Number(job) || hero.job === Number(job);
    return hasJob && (!Number(country) || hero.country === Number(country));
  });
}

export function getFive(heroes: HeroDataClass[]): HeroDataClass[] {
  return heroes.slice(0, STRONGEST_HEROES);
}

export function sortByStrength(a: HeroDataClass, b: HeroDataClass): number {
  return b.strength - a.strength || b.potential - a.potential || a.id - b.id;
}

export function getFiveID(): number[] {
  return getFive(Object.values(heroesById).sort(sortByStrength)).map((hero) => hero.id);
}

/**
 * Whether the hero is one of the player's five strongest. Counts the stronger heroes instead of sorting all, because
 * red dots call this function often.
 */
export function isBestFive(heroId: Id): boolean {
  const hero = heroesById[heroId];
  if (!hero) return false;
  let strongerHeroes = 0;
  for (const id in heroesById) if (sortByStrength(heroesById[id], hero) < 0) strongerHeroes++;
  return strongerHeroes < STRONGEST_HEROES;
}
