// Rules of troop groups that client and server share.
import { nextPrice } from '../core/nextPrice';
import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';

/** Number of full troop groups that can be formed from this number of heroes. */
export const fullGroups = (heroes: number): number => Math.floor(heroes / MAX_TEAM_HEROES);

/** Whether the player can form another group. The first one can have fewer than `MAX_TEAM_HEROES` heroes. */
export const mayFormGroup = (groups: number, heroes: number): boolean => !groups || groups < fullGroups(heroes);

/** Price of a group's next revival. `prices`: the price per hero for the first revival, for the second, and so on. */
export const revivalCost = (prices: string, revivals: number, heroes: number): number =>
  heroes * (nextPrice(splitList(prices).map(Number), revivals) ?? 0);

type Read = (id: SettingId) => number;

const SPANS_PER_TURN_SETTING = 503021;
const LEGION_SHARE_SETTING = 503024;
const BASE_SHARE_SETTING = 503025;
const CROWD_SHARE_SETTING = 503026;
/** Setting with the part of the crowd share that each group above `CITY_CROWD` costs. */
const CROWD_LOSS_SETTING = 503027;

/** Minutes that one payment of army food lasts in the automatic city war. */
export const turnMinutes = (read: Read): number => (read(SPANS_PER_TURN_SETTING) * read(Setting.FOOD_SPAN)) / 60;

/**
 * Shares of a city's yield that waiting groups get, per 10000: `base` in any city, `legion` and `crowd` only in a city
 * of their own legion. `crowd` shrinks with each waiting group above `CITY_CROWD`.
 */
export function yieldShares(
  isOwnLegions: boolean,
  waitingGroups: number,
  read: Read,
): { base: number; legion: number; crowd: number } {
  const base = read(BASE_SHARE_SETTING);
  if (!isOwnLegions) return { base, legion: 0, crowd: 0 };
  const tooMany = Math.max(0, waitingGroups - read(Setting.CITY_CROWD));
  const crowd = Math.max(0, read(CROWD_SHARE_SETTING) - tooMany * read(CROWD_LOSS_SETTING));
  return { base, legion: read(LEGION_SHARE_SETTING), crowd };
}
