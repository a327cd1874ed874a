// What client and server both need.
import { nextPrice } from '../core/nextPrice';
import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { MOST_HEROES } from '../core/teamPlaces';

/** How many troop groups so many heroes fill. */
export const fullGroups = (heroes: number): number => Math.floor(heroes / MOST_HEROES);

/** The first one may be small. */
export const mayFormGroup = (groups: number, heroes: number): boolean => !groups || groups < fullGroups(heroes);

/** What the next revival of a group costs: more each time, for every hero. */
export const revivalCost = (prices: string, revived: number, heroes: number): number =>
  heroes * (nextPrice(splitList(prices).map(Number), revived) ?? 0);

type Read = (id: SettingId) => number;

/** Minutes for which the army food of one dispatch lasts in the automatic city war. */
export const turnMinutes = (read: Read): number => (read(503021) * read(Setting.FOOD_SPAN)) / 60;

/** What groups that wait in a city get of its yield, per 10000: at any rate, of their own legion's city, and a part that a crowd shrinks. */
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
