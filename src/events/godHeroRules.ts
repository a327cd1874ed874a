/**
 * Kinds of targets on the field map: legendary heroes of the server missions, legendary heroes of the week, daily
 * reward boxes.
 */
export enum Legends {
  MISSION = 1,
  WEEKLY = 2,
  BOXES = 3,
}

/** Types of rewards (`getRankAward`) for players in the rankings of the hunt for legendary heroes. */
export const LEGEND_PRIZES = { [Legends.MISSION]: 136, [Legends.WEEKLY]: 137 } as const;
/**
 * Type of rewards (`getRankAward`) for servers. The weekly hunt for legendary heroes ranks them during a season
 * (contest of four servers).
 */
export const SERVER_PRIZES = 138;

export const firstWave = (type: Legends): number => 100 * type + 1;

interface Wave {
  id: number;
  type: number;
  /** Seconds from the beginning of the event. */
  time: number;
}

/** The latest wave (heroes who appear at the same time) and the next one. `rows` of one type are sorted by time. */
export function wavesAt<W extends Wave>(rows: readonly W[], type: number, passed: number): [last?: W, next?: W] {
  const waves = rows.filter((row) => row.type === type);
  const nextIndex = waves.findIndex(({ time }) => time > passed);
  return nextIndex < 0 ? [waves.at(-1)] : [waves[nextIndex - 1], waves[nextIndex]];
}

interface Scored {
  score: number;
  /** Time at which the score was reached. */
  ts: number;
}

export const byScore = (a: Scored, b: Scored): number => b.score - a.score || a.ts - b.ts;
export const PLACES_SHOWN = 50;
