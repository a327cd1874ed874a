import { guardsToFront, TEAM_PLACES } from '../../core/teamPlaces';

/** A hero that can be added to a team. */
export interface Candidate {
  uid: number;
  strength: number;
  /** Whether the hero fights in the front row. */
  front: boolean;
  guard?: boolean;
}

export const EMPTY = -1;

const FRONT_FIRST = [0, 1, 2, 3, 4, 5];
const BACK_FIRST = [3, 4, 5, 0, 1, 2];

export function emptyTeam(): number[] {
  return new Array<number>(TEAM_PLACES).fill(EMPTY);
}

/** Puts a hero on the first free position of his row, or of the other row if that is full. */
function placeHero(places: number[], hero: Candidate): void {
  const place = (hero.front ? FRONT_FIRST : BACK_FIRST).find((index) => places[index] === EMPTY);
  if (place !== undefined) places[place] = hero.uid;
}

/**
 * Fills the teams one after another with the strongest heroes that are in no team yet. `store` is called for each full
 * team. A team for which there are too few heroes stays unchanged.
 */
export function fillTeams(
  teams: number,
  size: number,
  heroes: readonly Candidate[],
  isPlaced: (uid: number) => boolean,
  store: (team: number, places: number[]) => void,
): void {
  const sorted = [...heroes].sort((a, b) => b.strength - a.strength || a.uid - b.uid);
  const used = new Set<number>();
  for (let team = 0; team < teams; team++) {
    const places = emptyTeam();
    let count = 0;
    for (const hero of sorted) {
      if (count >= size) break;
      if (used.has(hero.uid) || isPlaced(hero.uid)) continue;
      used.add(hero.uid);
      count++;
      placeHero(places, hero);
    }
    guardsToFront(places, (uid) => !!heroes.find((hero) => hero.uid === uid)?.guard);
    if (count >= size) store(team, places);
  }
}

/** Teams in the format of the server: hero uids are separated by ",", teams by ":". A missing team is "-1". */
export function teamText(
  teams: Record<number, { heros: readonly (number | string)[] } | undefined>,
  count: number,
): string {
  return Array.from({ length: count }, (_, i) => teams[i]?.heros.join(',') || String(EMPTY)).join(':');
}
