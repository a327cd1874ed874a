import { DAY } from '../core/day';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';

/** Settings with the hours at which shops get their free refresh. */
export const RESET_HOURS = [Setting.FIRST_SHOP_RESET, Setting.SECOND_SHOP_RESET, Setting.THIRD_SHOP_RESET];

/** Most purchases of a row: `timesall` ever, `time` per week, `timesd` per day. */
export interface Limits {
  timesall: number | string;
  time: number | string;
  timesd: number | string;
}

export interface Counts {
  buyNum: number;
  historyTimes: number;
  weekTimes: number;
}

export type Period = 'ever' | 'week' | 'day';

/** How often the player may buy a row in a period, and how often he still may. */
export interface Limit {
  period: Period;
  most: number;
  left: number;
}

/** For each period, the column with the limit and the count of the player's purchases. */
const LIMITS: readonly [Period, keyof Limits, keyof Counts][] = [
  ['ever', 'timesall', 'historyTimes'],
  ['week', 'time', 'weekTimes'],
  ['day', 'timesd', 'buyNum'],
];

/**
 * The purchase limit of a row, or null. If several limits are set, the total limit comes before the weekly and the
 * daily limit.
 */
export function limitOf(row: Limits, counts: Counts): Limit | null {
  const firstLimit = LIMITS.find(([, column]) => Number(row[column]) > 0);
  if (!firstLimit) return null;
  const [period, column, count] = firstLimit;
  const most = Number(row[column]);
  return { period, most, left: Math.max(most - counts[count], 0) };
}

/**
 * Number of pieces that can still be bought. For a row without a limit: one piece between two refreshes or, in shops
 * without refreshes, one piece at a time.
 */
export function purchasesLeft(row: Limits, counts: Counts, hasRefreshes: boolean): number {
  return limitOf(row, counts)?.left ?? (hasRefreshes ? Math.max(1 - counts.buyNum, 0) : 1);
}

/** Price of the next refresh after `paidRefreshes` paid refreshes. `cost` has the form "item:first:step:most". */
export function refreshPrice(cost: unknown, paidRefreshes: number): { costItemID: number; costItemValue: number } {
  const [costItemID = 0, first = 0, step = 0, most = 0] = String(cost ?? '')
    .split(':')
    .map(Number);
  return { costItemID, costItemValue: Math.min(first + step * paidRefreshes, most) };
}

/** Time of the next free refresh after the time `since`. `midnight` is the beginning of the day of `since`. */
export function nextFreeRefresh(since: number, midnight: number, hours: readonly number[]): number {
  const refreshTimes = hours.map((hour) => midnight + hour * 3600).sort((a, b) => a - b);
  return refreshTimes.find((time) => time > since) ?? (refreshTimes[0] ?? midnight) + DAY;
}

/**
 * Price of `count` pieces, as "type:id:count,…". Used for the shown and for the paid price. `factor`: price factor of
 * discount cards.
 */
export function priceOf({ cost }: { cost: string }, count = 1, factor = 1): string {
  return splitList(cost)
    .map((part) => {
      const [type, id, each] = part.split(':');
      return `${type}:${id}:${Math.round(Number(each) * count * factor)}`;
    })
    .join(',');
}

/** Price factor of a shop from "shop:percent,…"; 1 without a discount. */
export function cardFactor(setting: string, shopType: number): number {
  const entry = setting
    .split(',')
    .map((part) => part.split(':').map(Number))
    .find(([type]) => type === shopType);
  return entry && entry[1] > 0 ? entry[1] / 100 : 1;
}

/** Game functions that must be unlocked before a shop opens, by shop type. Shops without an entry are always open. */
export const SHOP_GATES: Partial<Record<number, FunctionManageIdx>> = {
  [D.SHOP_TYPE_JI_SHI]: FunctionManageIdx.SHOP,
  [D.SHOP_TYPE_TIME_LIMIT]: FunctionManageIdx.SHOP,
  [D.SHOP_TYPE_FACTION]: FunctionManageIdx.LEGION,
  [D.SHOP_TYPE_GEM]: FunctionManageIdx.GEM,
  [D.SHOP_TYPE_FB_DW]: FunctionManageIdx.INSTANCE_DW,
  [D.SHOP_TYPE_FB_YXSL]: FunctionManageIdx.INSTANCE_HERO_CHAPTER,
  [D.SHOP_TYPE_FB_GWLR]: FunctionManageIdx.INSTANCE_GWLR,
  [D.SHOP_TYPE_CROSS]: FunctionManageIdx.SHOP_CROSS,
  [D.SHOP_TYPE_GODOFWAR]: FunctionManageIdx.HOME_GODOFWAR,
  [D.SHOP_TYPE_TOWER]: FunctionManageIdx.HOME_TOWER,
  [D.SHOP_TYPE_ZSXY]: FunctionManageIdx.INSTANCE_ZSXY,
  [D.SHOP_TYPE_SSMJ]: FunctionManageIdx.INSTANCE_WJSL,
  [D.SHOP_TYPE_XB]: FunctionManageIdx.INSTANCE_XB,
  [D.SHOP_TYPE_OFFICER]: FunctionManageIdx.MAP_OFFICER,
  [D.SHOP_TYPE_AREAN]: FunctionManageIdx.HOME_ARENA,
  [D.SHOP_TYPE_ARENA_RANK]: FunctionManageIdx.HOME_ARENA,
  [D.SHOP_TYPE_PHANTOM]: FunctionManageIdx.HERO_PHANTOM_MAKE,
};
