import { seeded } from '../core/seeded';
import { isBoss } from './isBoss';

// The heroes of computer opponents. The server chooses them, and windows show them before the battle.

interface HeroRow {
  id?: unknown;
  /** `CLOSE_COMBAT`, or another value for heroes who fight from a distance. */
  type?: unknown;
  profession?: unknown;
}

/** Number of heroes in most teams. */
export const TEAM_SIZE = 5;
/** `type` of heroes who fight at close range. */
const CLOSE_COMBAT = 1;

/** Returns a random number generator. The same text always gives the same numbers. */
export function randomOf(text: string): () => number {
  let hash = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193);
  return seeded(hash);
}

/**
 * Chooses `size` of the `heroes`: those with the ids `named`, filled up with random heroes that are no bosses. Random
 * heroes also replace named ones that are missing in the table. They are always the same for a `stage`.
 */
export function drawHeroes<T extends HeroRow>(
  heroes: readonly T[],
  stage: string,
  size = TEAM_SIZE,
  named: readonly number[] = [],
): T[] {
  const chance = randomOf(stage);
  const team = named.flatMap((id) => heroes.find((row) => Number(row.id) === id) ?? []);
  const others = heroes.filter((row) => !named.includes(Number(row.id)) && !isBoss(row));
  while (team.length < size && others.length > 0) {
    const drawn = Math.floor(chance() * others.length);
    team.push(...others.splice(drawn, 1));
  }
  return team;
}

/** The heroes in the order of their places. Close-combat heroes get the first places, which are in front. */
export function inFormation<T extends HeroRow>(heroes: readonly T[]): T[] {
  const isInFront = ({ type }: T) => Number(type) === CLOSE_COMBAT;
  return [...heroes.filter(isInFront), ...heroes.filter((hero) => !isInFront(hero))];
}
