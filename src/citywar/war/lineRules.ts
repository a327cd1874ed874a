// How groups move and tire on the battle lines of a city; client and server share these rules.

/** Number of sections (grids) of a battle line. Attackers enter on the first grid, defenders on the last. */
export const GRIDS = 10;
const FIRST_GOAL = 2;
const LAST_GOAL = 9;
const KILLS_FACTOR = 1000;
const MOST_FATIGUE = 99;

/** Side of a group. Attackers walk towards higher grids, defenders towards lower grids. */
export enum Party {
  ATTACK,
  DEFENCE,
}

export interface Standing {
  atLine: number;
  atGrid: number;
  /** Grid to which the group is walking; 0 if it has no goal yet. */
  nextGrid: number;
  party: number;
  /** 0 if the group belongs to the city's own garrison. */
  type: number;
}

/** Next grid of a group. The group stays where it is if another group is on the next grid or is walking to it. */
export function nextGridOf(group: Standing, groups: readonly Standing[]): number {
  const { atGrid, atLine, party } = group;
  if (party === Party.DEFENCE && !group.type) return atGrid;
  const goal = party === Party.ATTACK ? atGrid + 1 : atGrid - 1;
  if (goal < FIRST_GOAL || goal > LAST_GOAL) return atGrid;
  for (const other of groups)
    if (other.atLine === atLine && other.atGrid !== atGrid && (other.nextGrid || other.atGrid) === goal) return atGrid;
  return goal;
}

/** Order in which groups move: first the side whose turn it is, and within a side the groups in front. */
export function inOrder<T extends Standing>(groups: readonly T[], attackersFirst: boolean): T[] {
  const advance = ({ party, atGrid }: Standing) => (party === Party.ATTACK ? atGrid : -atGrid);
  const first = attackersFirst ? Party.ATTACK : Party.DEFENCE;
  return [...groups].sort((a, b) =>
    a.party === b.party ? advance(b) - advance(a) : Number(a.party !== first) - Number(b.party !== first),
  );
}

// A fatigue code is 1000 times the kills after which the group begins to tire, plus its fatigue in percent.

export const killsBeforeFatigue = (code: number): number => Math.floor(code / KILLS_FACTOR);
export const fatigueOf = (code: number): number => code % 100;

/** Fatigue code after a kill that tires the group. The higher the fatigue, the more each kill adds. */
export function tired(code: number): number {
  const fatigue = fatigueOf(code);
  const more = fatigue <= 30 ? 4 : fatigue <= 50 ? 6 : fatigue <= 75 ? 8 : 10;
  return code - fatigue + Math.min(fatigue + more, MOST_FATIGUE);
}

/** Fatigue in percent that is shown. It is 0 until the group has made the kills after which it begins to tire. */
export const weakness = (kills: number, code: number): number =>
  kills < killsBeforeFatigue(code) ? 0 : fatigueOf(code);
