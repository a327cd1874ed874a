import { guardsToFront, TEAM_PLACES, BACK_FIRST, FRONT_FIRST } from '../../core/teamPlaces';

/** A hero that can be added to a team. */
export interface Candidate {
  uid: number;
  strength: number;
  /** Whether the hero fights in the front row. */
  front: boolean;
  /** Whether the hero is a guard. Guards stand in the front row if there is a place. */
  guard?: boolean;
}

/** Value of a position without a hero. */
export const EMPTY = -1;

export function emptyTeam(): number[] {
  return new Array<number>(TEAM_PLACES).fill(EMPTY);
}

/** Puts a hero on the first free position of his row, or of the other row if that is full. */
function placeHero(places: number[], hero: Candidate): void {
  const freePlace = (hero.front ? FRONT_FIRST : BACK_FIRST).find((index) => places[index] === EMPTY);
  if (freePlace !== undefined) places[freePlace] = hero.uid;
}

/**
 * Fills the teams one after another with the strongest heroes that are in no team yet. `store` is called for each full
 * team. A team for which there are too few heroes stays unchanged.
 */
export function fillTeams(
  teamCount: number,
  heroesPerTeam: number,
  heroes: readonly Candidate[],
  isPlaced: (uid: number) => boolean,
  store: (team: number, places: number[]) => void,
): void {
  const strongestFirst = [...heroes].sort((a, b) => b.strength - a.strength || a.uid - b.uid);
  const usedHeroes = new Set<number>();
  for (let team = 0; team < teamCount; team++) {
    const places = emptyTeam();
    let placedHeroes = 0;
    for (const hero of strongestFirst) {
      if (placedHeroes >= heroesPerTeam) break;
      if (usedHeroes.has(hero.uid) || isPlaced(hero.uid)) continue;
      usedHeroes.add(hero.uid);
      placedHeroes++;
      placeHero(places, hero);
    }
    // Too few heroes are left, also for the next teams.
    if (placedHeroes < heroesPerTeam) return;
    // Guards protect the others, so they change places with heroes in the front row.
    guardsToFront(places, (uid) => !!heroes.find((hero) => hero.uid === uid)?.guard);
    store(team, places);
  }
}

/** Teams in the format of the server: hero uids are separated by ",", teams by ":". A missing team is "-1". */
export function teamText(
  teams: Record<number, { heros: readonly (number | string)[] } | undefined>,
  count: number,
): string {
  return Array.from({ length: count }, (_, i) => teams[i]?.heros.join(',') || String(EMPTY)).join(':');
}
