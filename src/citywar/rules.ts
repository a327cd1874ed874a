// Rules of troop groups that client and server share.
import { nextPrice } from '../core/nextPrice';
import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';

/** Number of full troop groups that can be formed from this number of heroes. */
export const fullGroups = (heroes: number): number => Math.floor(heroes / MAX_TEAM_HEROES);

/** Whether the player can form another group. The first one can have fewer than `MAX_TEAM_HEROES` heroes. */
export const mayFormGroup = (groups: number, heroes: number): boolean => !groups || groups < fullGroups(heroes);

/** Price of a group's next revival. The price per hero rises with each revival. */
export const revivalCost = (prices: string, revived: number, heroes: number): number =>
  heroes * (nextPrice(splitList(prices).map(Number), revived) ?? 0);

type Read = (id: SettingId) => number;

/** Minutes that one payment of army food lasts in the automatic city war. */
export const turnMinutes = (read: Read): number => (read(503021) * read(Setting.FOOD_SPAN)) / 60;

/**
 * Shares of a city's yield that waiting groups get, per 10000: `base` in any city, `legion` and `crowd` only in a city
 * of their own legion. `crowd` shrinks with each group above `CITY_CROWD`.
 */
export function yieldShares(
  isOwn: boolean,
  groups: number,
  read: Read,
): { base: number; legion: number; crowd: number } {
  const base = read(503025);
  if (!isOwn) return { base, legion: 0, crowd: 0 };
  const tooMany = Math.max(0, groups - read(Setting.CITY_CROWD));
  return { base, legion: read(503024), crowd: Math.max(0, read(503026) - tooMany * read(503027)) };
}
