/** Heroes of legend come by chapter of the server missions or by the week; boxes every day. */
export enum Legends {
  MISSION = 1,
  WEEKLY = 2,
  BOXES = 3,
}

/** Of the table of prizes. */
export const LEGEND_PRIZES = { [Legends.MISSION]: 136, [Legends.WEEKLY]: 137 } as const;
/** Of the servers that a season brings together, in the hunt of the week. */
export const SERVER_PRIZES = 138;

export const firstWave = (type: Legends): number => 100 * type + 1;

interface Wave {
  id: number;
  type: number;
  /** Seconds from the beginning. */
  time: number;
}

/** The wave that has come last, and the one after it; rows of a type stand together, in their order. */
export function wavesAt<W extends Wave>(rows: readonly W[], type: number, passed: number): [last?: W, next?: W] {
  const own = rows.filter((row) => row.type === type);
  const next = own.findIndex(({ time }) => time > passed);
  return next < 0 ? [own.at(-1)] : [own[next - 1], own[next]];
}

interface Scored {
  score: number;
  /** When it was reached. */
  ts: number;
}

export const byScore = (a: Scored, b: Scored): number => b.score - a.score || a.ts - b.ts;
export const PLACES_SHOWN = 50;
