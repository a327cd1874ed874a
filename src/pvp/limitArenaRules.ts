/**
 * Start of a team's rest, of its trip and of its stay at a berth (position to take and hold), in milliseconds. 0 if the
 * team is not resting, travelling or staying.
 */
type TeamTimes = readonly number[];

/** Phase of the contest for the three berths, as the server sends it. */
export enum ArenaStatus {
  CLOSED,
  PREPARING,
  RUNNING,
}

export enum TeamStatus {
  EMPTY,
  READY,
  RESTING,
  STATIONED,
  WALKING,
}

export const BERTHS = ['A', 'B', 'C'] as const;
export const TEAMS = 3;
export const getLeitaiIdByStr = (target: string): number => (BERTHS as readonly string[]).indexOf(target);
/** Seconds for which a team waits before it starts, and fights after it has arrived. */
const WAIT_SECONDS = 0.5;
const FIGHT_SECONDS = 1;

export const restLeft = (times: TeamTimes, rest: number, now: number): number =>
  times[0] > 0 ? Math.max(0, Math.floor(rest - (now - times[0] / 1000))) : 0;

export function statusOf(heroes: readonly unknown[], times: TeamTimes, rest: number, now: number): TeamStatus {
  if (times[2] > 0) return TeamStatus.STATIONED;
  if (times[1] > 0) return TeamStatus.WALKING;
  if (restLeft(times, rest, now)) return TeamStatus.RESTING;
  return heroes.some((uid) => Number(uid) > 0) ? TeamStatus.READY : TeamStatus.EMPTY;
}

/**
 * Fatigue of a berth's holder: `perWin` for each victory, plus a fixed amount for each time span within the `held`
 * seconds for which he has held the berth (position). `spans` is "seconds,fatigue".
 */
export function fatigue(wins: number, perWin: number, held: number, spans: string): number {
  const [seconds, each] = spans.split(',').map(Number);
  return wins * perWin + (seconds > 0 ? Math.floor(held / seconds) * each : 0);
}

/** Average health of a team in per cent. `text` is "hero,health;…" with health in hundredths of a per cent. */
export function healthPercent(text: string): number {
  const healths = text
    .split(';')
    .filter(Boolean)
    .map((hero) => Number(hero.split(',')[1]));
  return healths.length
    ? Math.max(1, Math.floor(healths.reduce((sum, hp) => sum + hp, 0) / (100 * healths.length)))
    : 100;
}

export interface Point {
  x: number;
  y: number;
}

export interface Step extends Point {
  phase: 'stands' | 'walks' | 'fights' | 'over';
  /** End of the current section of the way; the figure looks there. */
  towards: Point;
}

/** Position of a team `secondsLeft` seconds before its trip ends. `trip` is the length of the trip in seconds. */
export function positionOnWay(way: readonly Point[], trip: number, secondsLeft: number): Step {
  const elapsed = Math.max(0, trip - secondsLeft);
  const walking = trip - WAIT_SECONDS - FIGHT_SECONDS;
  const end = way[way.length - 1];
  if (elapsed >= trip) return { ...end, phase: 'over', towards: end };
  if (elapsed > WAIT_SECONDS + walking) return { ...end, phase: 'fights', towards: end };
  const lengths = way.slice(1).map((to, i) => Math.hypot(to.x - way[i].x, to.y - way[i].y));
  const total = lengths.reduce((sum, length) => sum + length, 0);
  let walked = (total * Math.max(0, elapsed - WAIT_SECONDS)) / walking;
  let part = 0;
  while (part < lengths.length - 1 && walked > lengths[part]) walked -= lengths[part++];
  const from = way[part];
  const to = way[part + 1];
  const share = lengths[part] ? Math.min(1, walked / lengths[part]) : 1;
  return {
    x: from.x + (to.x - from.x) * share,
    y: from.y + (to.y - from.y) * share,
    phase: elapsed > WAIT_SECONDS ? 'walks' : 'stands',
    towards: to,
  };
}
