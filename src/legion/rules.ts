import { DAY, GAME_DAY_START } from '../core/day';
import { splitList } from '../core/splitList';

// Rules of a legion that client and server share. Those for its posts are in `postRules.ts`.

export const NAME_LENGTH = { min: 2, max: 12 };
export const TAG_LENGTH = 3;
/** Ids of the signs that are reserved for the king's legion. */
export const KING_SIGNS = ['101', '102'];
export const NOTICE_LENGTH = 200;
/** Price in gold for founding or renaming a legion. */
export const NAME_PRICE = 500;
export const MOST_APPLICATIONS = 5;

/** Start and end of the game day that contains `now`. The game day begins some hours after midnight. */
export function dayAround(now: number, midnight: number): [start: number, end: number] {
  const startOfToday = midnight + GAME_DAY_START;
  const start = now < startOfToday ? startOfToday - DAY : startOfToday;
  return [start, start + DAY];
}

/**
 * Seconds that a player must wait after leaving a legion. `pauses` lists them for the first exit, the second and so on;
 * the last one applies to all further exits. `earlierExits` is the number of legions that he had left before.
 */
export function exitPause(pauses: string, earlierExits: number): number {
  const seconds = splitList(pauses).map(Number);
  return seconds[Math.min(earlierExits, seconds.length - 1)] ?? 0;
}

/**
 * Whether the battle of a crusade (planned attack on a city) is in progress. During it no member can be dismissed,
 * since he would lose his reward. `ended` is 0 until the battle is over.
 */
export const isUnderWay = (start: number, ended: number, now: number): boolean => start <= now && !ended;

/**
 * Resources "type:id:count,…" for a number of hours. `bonus` is the bonus of the post in ten-thousandths; `period` is
 * the number of seconds for which the counts in the table apply.
 */
export function hourlyYield(rewards: string, bonus: number, period: number, hours: number): string {
  const yields = splitList(rewards).map((resource) => {
    const [type, id, countPerPeriod] = resource.split(':');
    const count = Math.floor((Number(countPerPeriod) * (10000 + bonus) * 3600 * hours) / (10000 * period));
    return `${type}:${id}:${count}`;
  });
  return yields.join(',');
}

/** Kinds of missions for the next legion level, with the form of their `param`. */
export enum LevelMission {
  /** `param` is "count,level:level…": number of cities to hold, and the values of `cityType` that count. */
  HOLD_CITIES = 1003,
  /** `param` is "count,level": number of wars to win, and the `cityType` of the cities that count. */
  WIN_CITY_WARS = 1004,
  MEMBERS = 1018,
  POWER = 1021,
}
/** Level missions whose `param` is the id of a city. */
export const CITY_MISSIONS = [1001, 1002];
/** Level missions whose `param` is "count,city". */
export const COUNTED_CITY_MISSIONS = [1011, 1012, 1013, 1014, 1015];

/** Values of `type` in the table of prestige rewards. */
export enum PrestigeReward {
  LEGION = 1,
  WEEKLY_BOX,
}
