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
/** Index of a berth, given by its letter. */
export const getLeitaiIdByStr = (target: string): number => (BERTHS as readonly string[]).indexOf(target);
/** Seconds for which a team waits before it starts, and fights after it has arrived. */
const WAIT_SECONDS = 0.5;
const FIGHT_SECONDS = 1;

/** Seconds that a team must still rest after it has lost a fight or its berth. `rest` is the length of a rest. */
export const restLeft = (times: TeamTimes, rest: number, now: number): number => {
  const [restStart] = times;
  return restStart > 0 ? Math.max(0, Math.floor(rest - (now - restStart / 1000))) : 0;
};

/** What a team is doing now. `rest` is the length of a rest in seconds. */
export function statusOf(heroes: readonly unknown[], times: TeamTimes, rest: number, now: number): TeamStatus {
  const [, tripStart, stayStart] = times;
  if (stayStart > 0) return TeamStatus.STATIONED;
  if (tripStart > 0) return TeamStatus.WALKING;
  if (restLeft(times, rest, now)) return TeamStatus.RESTING;
  const hasHeroes = heroes.some((uid) => Number(uid) > 0);
  return hasHeroes ? TeamStatus.READY : TeamStatus.EMPTY;
}

/**
 * Fatigue of a berth's holder: `perWin` for each victory, plus a fixed amount for each time span within the `held`
 * seconds for which he has held the berth (position). `spans` is "seconds,fatigue".
 */
export function fatigue(wins: number, perWin: number, held: number, spans: string): number {
  const [secondsPerSpan, fatiguePerSpan] = spans.split(',').map(Number);
  const fatigueFromTime = secondsPerSpan > 0 ? Math.floor(held / secondsPerSpan) * fatiguePerSpan : 0;
  return wins * perWin + fatigueFromTime;
}

/**
 * Average health of a team in per cent. `text` is "hero,health;…" with health in hundredths of a per cent. A team that
 * is still alive has at least 1.
 */
export function healthPercent(text: string): number {
  const healths = text
    .split(';')
    .filter(Boolean)
    .map((hero) => Number(hero.split(',')[1]));
  if (!healths.length) return 100;
  const sum = healths.reduce((total, health) => total + health, 0);
  return Math.max(1, Math.floor(sum / (100 * healths.length)));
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

/**
 * Position of a team `secondsLeft` seconds before its trip ends. `trip` is the length of the trip in seconds: the team
 * waits for a moment, walks along `way`, and fights at its end.
 */
export function positionOnWay(way: readonly Point[], trip: number, secondsLeft: number): Step {
  const elapsed = Math.max(0, trip - secondsLeft);
  const walkingSeconds = trip - WAIT_SECONDS - FIGHT_SECONDS;
  const end = way[way.length - 1];
  if (elapsed >= trip) return { ...end, phase: 'over', towards: end };
  if (elapsed > WAIT_SECONDS + walkingSeconds) return { ...end, phase: 'fights', towards: end };
  const walkedSeconds = Math.max(0, elapsed - WAIT_SECONDS);
  return { ...pointOnWay(way, walkedSeconds, walkingSeconds), phase: elapsed > WAIT_SECONDS ? 'walks' : 'stands' };
}

/**
 * The point that a team reaches after `walkedSeconds` on a way that takes `walkingSeconds`. The way consists of
 * straight sections; `towards` is the end of the one on which the team is.
 */
function pointOnWay(
  way: readonly Point[],
  walkedSeconds: number,
  walkingSeconds: number,
): Point & Pick<Step, 'towards'> {
  const sectionLengths = way.slice(1).map((end, i) => Math.hypot(end.x - way[i].x, end.y - way[i].y));
  const wayLength = sectionLengths.reduce((sum, length) => sum + length, 0);

  // Finds the section on which the team is now, and how far it has walked there.
  const lastSection = sectionLengths.length - 1;
  let section = 0;
  let walkedInSection = (wayLength * walkedSeconds) / walkingSeconds;
  while (section < lastSection && walkedInSection > sectionLengths[section]) {
    walkedInSection -= sectionLengths[section];
    section++;
  }

  const from = way[section];
  const to = way[section + 1];
  const sectionShare = sectionLengths[section] ? Math.min(1, walkedInSection / sectionLengths[section]) : 1;
  const x = from.x + (to.x - from.x) * sectionShare;
  const y = from.y + (to.y - from.y) * sectionShare;
  return { x, y, towards: to };
}
