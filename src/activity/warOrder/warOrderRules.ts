import { GameDataConfig } from '../../core/GameDataConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';

// Rules of the war orders (levels with free and paid rewards), shared by client and server.

export interface LevelRow {
  id: number;
  warlv: number;
  warexp: number;
  type: number;
  exhibition: number;
  freerewards: string;
  payrewards: string;
}

export interface Holder {
  level: number;
  isBuy: boolean;
  /** Award ids of claimed rewards: ten times the row id for the free reward, one more for the paid reward. */
  records: readonly number[];
}

/** Id in the table `ActivityDefine` of the war order that is shown in the task window. */
export const TASKS_ORDER = 100;

/**
 * Products and settings of a war order. `offers` are the order alone and the order with extra levels. `levelsForGold`
 * limits how many levels can be bought for gold.
 */
export const termsOf = (kind: number) =>
  kind === TASKS_ORDER
    ? {
        offers: [GameDataConfig.RECHARGE_ID_2130098, GameDataConfig.RECHARGE_ID_2130128],
        levelsWithOrder: Setting.LEVELS_WITH_TASKS_ORDER,
        levelsForGold: Setting.TASKS_ORDER_LEVELS_FOR_GOLD,
        prices: Setting.TASKS_ORDER_LEVEL_PRICES,
      }
    : {
        offers: [GameDataConfig.RECHARGE_ID_2090068, GameDataConfig.RECHARGE_ID_2090128],
        levelsWithOrder: Setting.LEVELS_WITH_ORDER,
        levelsForGold: Setting.LEVELS_FOR_GOLD,
        prices: Setting.LEVEL_PRICES,
      };

/**
 * Number of levels that the player really gains when he buys the war order together with `withOrder` extra levels:
 * there are no levels after the last row.
 */
export const levelsGained = (rows: readonly LevelRow[], level: number, withOrder: number): number =>
  Math.max(0, Math.min(withOrder, (rows.at(-1)?.warlv ?? level) - level));

export const priceList = (setting: string) => splitList(setting).map((price) => Number(price.split(':')[2]));

/** Award ids of the rewards in a level that the player can claim. */
export function openAwards(
  { id, warlv, freerewards, payrewards }: LevelRow,
  { level, isBuy, records }: Holder,
): number[] {
  if (level < warlv) return [];
  const free = freerewards && !records.includes(10 * id) ? [10 * id] : [];
  const paid = isBuy && payrewards && !records.includes(10 * id + 1) ? [10 * id + 1] : [];
  return [...free, ...paid];
}

/** Rewards of the levels above `from` up to `to`. With `sorted`, milestones come first. */
export function rewardsBetween(
  rows: readonly LevelRow[],
  from: number,
  to: number,
  withPaid: boolean,
  sorted = false,
): string {
  const gained = rows.filter(({ warlv }) => warlv > from && warlv <= to);
  if (sorted) gained.sort((a, b) => b.type - a.type || a.id - b.id);
  return gained
    .flatMap(({ freerewards, payrewards }) => [freerewards, withPaid ? payrewards : ''])
    .filter(Boolean)
    .join(',');
}
