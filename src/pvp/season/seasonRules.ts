/**
 * Seconds before the end of a season (contest of four servers) from which on progress adds no more points to a server.
 */
export const COUNTS_END_BEFORE = 3 * 3600;

/** Categories of a server's points, with their text and their key in the server's data. */
export const CATEGORIES = [
  { text: 110106, key: 18 },
  { text: 110107, key: 9 },
  { text: 110108, key: 8 },
  { text: 110109, key: 10 },
  { text: 110110, key: 11 },
  { text: 110111, key: 15 },
  { text: 110112, key: 16 },
  { text: 110113, key: 17 },
] as const;
/** Keys in the data of a server: its points of today and its points of yesterday. */
export const POINTS = '37';
export const LAST_POINTS = 'last37';
/** Mission type of the first category. The types of the other categories follow in the order of `CATEGORIES`. */
export const FIRST_PROGRESS = 20001;

/** Rankings of the servers and of their best contributors; `awards` is the type of the rewards in `RANK_AWARD`. */
export const SERVER_RANKING = { type: 5, awards: 505 } as const;
export const CONTRIBUTION = { type: 2, awards: 502 } as const;

/**
 * Whose progress a mission counts (the player's, his server's or that of all servers): names for the values 1 to 3 of
 * the column `scope`.
 */
export const SCOPES = ['own', 'server', 'all'] as const;
/** Periods for which progress and claims count. */
export const FOREVER = 'forever';
export const SEASON = 'season';
/** Key of the final progress in the goals of all four servers; its member `SETTLED_AT` is the time of their end. */
export const SHARED_GOALS = 'wgby';
export const SETTLED_AT = 'rwdTime';

export interface Progress {
  type: number;
  cur: number;
  tar: number;
  /** Id of the city, if the mission's target is a list of cities. */
  key?: number;
}

/**
 * Reads `reset`, a number of two digits. The first digit says whether progress counts forever or for one season (contest
 * of four servers); the second digit says the same of a claimed reward.
 */
const periodOf = (reset: string | number, digit: 0 | 1): string =>
  String(reset || 11)[digit] === '1' ? FOREVER : SEASON;

/** The period for which progress counts: forever, one season, or the days of a season that `time` names ("time_1_3"). */
export const progressPeriod = (time: string | number, reset: string | number): string =>
  time ? `time_${String(time).replace(',', '_')}` : periodOf(reset, 0);

/** The period for which a claimed reward stays claimed. */
export const claimPeriod = (reset: string | number): string => periodOf(reset, 1);

/**
 * Mission types whose progress is counted separately, for example for each city. The key of the progress then contains
 * further values, such as the city's id.
 */
export enum Detail {
  CITY_TAKEN = 10101,
  /** Number of full loads of one resource that teams gathered at resource sites of one level. */
  LOADS_OF_LEVEL = 10102,
  /** Most heroes with the given number of stars in one team. */
  BEST_TEAM = 10104,
  MONSTERS_OF_LEVEL = 10105,
  CITY_FREED = 10106,
  /** Seconds that teams have spent gathering resources. */
  TIME_GATHERING = 10107,
  LOADS = 10108,
}

/** Mission types whose target is a list of cities. */
export const CITY_LISTS: readonly number[] = [Detail.CITY_TAKEN, Detail.CITY_FREED];
/**
 * A mission's target is a list of values. Index of the value that must be reached; 0 for mission types that are not
 * listed.
 */
const GOAL_AT: Record<number, number> = {
  [Detail.LOADS_OF_LEVEL]: 2,
  [Detail.MONSTERS_OF_LEVEL]: 1,
  [Detail.TIME_GATHERING]: 1,
  [Detail.LOADS]: 1,
};

/**
 * Splits a target into the number to reach (`goal`) and what is counted (`details`). For example, "12,50" asks for 50
 * monsters of level 12.
 */
function readTarget(type: number, target: string | number): { goal: number; details: string[] } {
  const values = String(target).split(',');
  const goalIndex = GOAL_AT[type] ?? 0;
  return { goal: Number(values[goalIndex]), details: values.filter((_value, i) => i !== goalIndex) };
}

/**
 * Progress of a mission or achievement. `valueOf` returns a value by its key in the server's data. For the monsters of
 * level 12, the key is "10105_12".
 */
export function progressOf(
  type: number,
  target: string | number,
  valueOf: (key: string) => number,
  teams = 0,
): Progress[] {
  const valueWith = (...keyParts: (string | number)[]) => valueOf([type, ...keyParts].join('_'));
  // Each city in the list has to be taken once.
  const progressOfCity = (city: string) => ({ type, key: Number(city), cur: valueWith(city), tar: 1 });
  if (CITY_LISTS.includes(type)) return String(target).split(',').map(progressOfCity);
  const { goal, details } = readTarget(type, target);
  // The key of team 1 is "10104_1_10" for heroes with ten stars.
  const resultOfTeam = (team: number) => valueWith(team, ...details);
  if (type === Detail.BEST_TEAM) {
    const results = Array.from({ length: teams }, (_, i) => resultOfTeam(i + 1));
    return [{ type, cur: Math.max(0, ...results), tar: goal }];
  }
  const current = valueWith(...details);
  // The server counts seconds, the player sees hours.
  if (type === Detail.TIME_GATHERING) return [{ type, cur: wholeHours(current), tar: wholeHours(goal) }];
  return [{ type, cur: current, tar: goal }];
}

const wholeHours = (seconds: number): number => Math.floor(seconds / 3600);

export const isComplete = (progress: readonly Progress[]): boolean => progress.every(({ cur, tar }) => cur >= tar);

/** Number of the group to which a mission belongs. */
export const groupOf = (missionId: number): number => Math.floor(missionId / 100);
