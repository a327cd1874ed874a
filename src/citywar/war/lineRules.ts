// How groups move and tire on the lines before a city, alike for client and server.

/** Attackers come in on the first grid of a line, defenders on the last. */
export const GRIDS = 10;
const FIRST_GOAL = 2;
const LAST_GOAL = 9;
const HIDDEN_PART = 1000;
const MOST_FATIGUE = 99;

/** Attackers walk towards higher grids, defenders towards lower ones. */
export enum Party {
  ATTACK,
  DEFENCE,
}

export interface Standing {
  atLine: number;
  atGrid: number;
  /** Where it is heading; 0 when it has no goal yet. */
  nextGrid: number;
  party: number;
  /** 0 for the city's own garrison. */
  type: number;
}

/** The grid that a group heads for; it stays when somebody stands there or wants to. */
export function nextGridOf(group: Standing, all: readonly Standing[]): number {
  const { atGrid, atLine, party } = group;
  if (party === Party.DEFENCE && !group.type) return atGrid;
  const goal = party === Party.ATTACK ? atGrid + 1 : atGrid - 1;
  if (goal < FIRST_GOAL || goal > LAST_GOAL) return atGrid;
  for (const other of all)
    if (other.atLine === atLine && other.atGrid !== atGrid && (other.nextGrid || other.atGrid) === goal) return atGrid;
  return goal;
}

/** Whoever stands in front goes first; of both sides the one whose turn it is. */
export function inOrder<T extends Standing>(groups: readonly T[], attackersFirst: boolean): T[] {
  const advance = ({ party, atGrid }: Standing) => (party === Party.ATTACK ? atGrid : -atGrid);
  const first = attackersFirst ? Party.ATTACK : Party.DEFENCE;
  return [...groups].sort((a, b) =>
    a.party === b.party ? advance(b) - advance(a) : Number(a.party !== first) - Number(b.party !== first),
  );
}

// A code holds how many kills a group makes before it tires, in thousands, and its fatigue in percent.

export const killsBeforeFatigue = (code: number): number => Math.floor(code / HIDDEN_PART);
export const fatigueOf = (code: number): number => code % 100;

/** One kill too many tires a group, and the more the longer it goes on. */
export function tired(code: number): number {
  const fatigue = fatigueOf(code);
  const more = fatigue <= 30 ? 4 : fatigue <= 50 ? 6 : fatigue <= 75 ? 8 : 10;
  return code - fatigue + Math.min(fatigue + more, MOST_FATIGUE);
}

/** What is shown: nothing before a group has made its kills. */
export const weakness = (kills: number, code: number): number =>
  kills < killsBeforeFatigue(code) ? 0 : fatigueOf(code);
