/** Seconds before the end of a season: what is done later counts for no server any more. */
export const COUNTS_END_BEFORE = 3 * 3600;

/** What brings a server points: the text, and the number under which it is told. */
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
/** Points of a day, and of the day before. */
export const POINTS = '37';
export const LAST_POINTS = 'last37';
/** Progress in the first category; the others follow. */
export const FIRST_PROGRESS = 20001;

/** The season's rankings of the servers, and of the lords who do most for theirs; `awards` names their prizes. */
export const SERVER_RANKING = { type: 5, awards: 505 } as const;
export const CONTRIBUTION = { type: 2, awards: 502 } as const;

/** Whose progress counts, by the column `scope`: from 1. */
export const SCOPES = ['own', 'server', 'all'] as const;
export const FOREVER = 'forever';
export const SEASON = 'season';
export const HISTORY = 'wgby';
export const SETTLED = 'rwdTime';

export interface Progress {
  type: number;
  cur: number;
  tar: number;
  /** Of lists: which city. */
  key?: number;
}

/** `reset` has two digits: how long progress lasts, and how long a claim does. */
export const periodOf = (reset: string | number, place: 0 | 1): string =>
  String(reset || 11)[place] === '1' ? FOREVER : SEASON;

/** Under which kind the server tells the progress of a row. */
export const kindOf = (time: string | number, reset: string | number): string =>
  time ? `time_${String(time).replace(',', '_')}` : periodOf(reset, 0);

/** Progress that is told apart by what it was made with: that follows in its key. */
export enum Detail {
  CITY_TAKEN = 10101,
  /** Loads of a good, from sites of a level. */
  LOADS_OF_LEVEL = 10102,
  /** Heroes of so many stars who stand in one team, by team. */
  BEST_TEAM = 10104,
  MONSTERS_OF_LEVEL = 10105,
  CITY_FREED = 10106,
  /** Seconds. */
  TIME_GATHERING = 10107,
  LOADS = 10108,
}

/** Their targets list cities. */
export const CITY_LISTS: readonly number[] = [Detail.CITY_TAKEN, Detail.CITY_FREED];
/** Where the goal stands among the values of a target; first unless it says otherwise. */
const GOAL_AT: Record<number, number> = {
  [Detail.LOADS_OF_LEVEL]: 2,
  [Detail.MONSTERS_OF_LEVEL]: 1,
  [Detail.TIME_GATHERING]: 1,
  [Detail.LOADS]: 1,
};

/** How far a mission or achievement has come; `valueOf` knows the values that are told. */
export function progressOf(
  type: number,
  target: string | number,
  valueOf: (key: string) => number,
  teams = 0,
): Progress[] {
  const items = String(target).split(',');
  if (CITY_LISTS.includes(type))
    return items.map((item) => ({ type, key: Number(item), cur: valueOf(`${type}_${item}`), tar: 1 }));
  const at = GOAL_AT[type] ?? 0;
  const rest = items
    .filter((_item, i) => i !== at)
    .map((item) => `_${item}`)
    .join('');
  const tar = Number(items[at]);
  if (type === Detail.BEST_TEAM) {
    const values = Array.from({ length: teams }, (_, i) => valueOf(`${type}_${i + 1}${rest}`));
    return [{ type, cur: Math.max(0, ...values), tar }];
  }
  const shown = (value: number) => (type === Detail.TIME_GATHERING ? Math.floor(value / 3600) : value);
  return [{ type, cur: shown(valueOf(type + rest)), tar: shown(tar) }];
}

export const isComplete = (progress: readonly Progress[]): boolean => progress.every(({ cur, tar }) => cur >= tar);

/** The group of a mission. */
export const groupOf = (missionId: number): number => Math.floor(missionId / 100);
