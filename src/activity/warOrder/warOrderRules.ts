import { GameDataConfig } from '../../core/GameDataConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';

// Rules of the war orders (levels with free and paid rewards), shared by client and server.

/** A level of a war order. */
export interface LevelRow {
  id: number;
  warlv: number;
  /** Experience that the player needs on the way from the previous level. */
  warexp: number;
  type: number;
  exhibition: number;
  freerewards: string;
  payrewards: string;
}

/** A player's progress in a war order. */
export interface OrderProgress {
  level: number;
  /** Whether the player has bought the order, and can claim the paid rewards. */
  isBuy: boolean;
  /** Award ids of claimed rewards: `freeAward` and `paidAward` of the levels. */
  records: readonly number[];
}

/** Award id with which the free reward of a level is claimed. */
export const freeAward = (rowId: number): number => 10 * rowId;
/** Award id with which the paid rewards of a level are claimed. */
export const paidAward = (rowId: number): number => 10 * rowId + 1;
/** Row id of the level to which an award id belongs. */
export const rowOfAward = (award: number): number => Math.floor(award / 10);

/** Id in the table `ActivityDefine` of the war order that is shown in the task window. */
export const TASKS_ORDER = 100;

/**
 * Products and settings of a war order. `products` are the order alone and the order with extra levels. `levelsForGold`
 * limits how many levels can be bought for gold.
 */
export const termsOf = (kind: number) =>
  kind === TASKS_ORDER
    ? {
        products: [GameDataConfig.RECHARGE_ID_2130098, GameDataConfig.RECHARGE_ID_2130128],
        levelsWithOrder: Setting.LEVELS_WITH_TASKS_ORDER,
        levelsForGold: Setting.TASKS_ORDER_LEVELS_FOR_GOLD,
        prices: Setting.TASKS_ORDER_LEVEL_PRICES,
      }
    : {
        products: [GameDataConfig.RECHARGE_ID_2090068, GameDataConfig.RECHARGE_ID_2090128],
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

/** Parses "type:id:price,…": the prices of the first level that is bought, of the second, and so on. */
export const priceList = (setting: string) => splitList(setting).map((price) => Number(price.split(':')[2]));

/** Award ids of the rewards in a level that the player can claim. */
export function openAwards(
  { id, warlv, freerewards, payrewards }: LevelRow,
  { level, isBuy, records }: OrderProgress,
): number[] {
  if (level < warlv) return [];
  const awards = [...(freerewards ? [freeAward(id)] : []), ...(isBuy && payrewards ? [paidAward(id)] : [])];
  return awards.filter((award) => !records.includes(award));
}

/** Rewards of the levels above `from` up to `to`. */
export function rewardsBetween(
  rows: readonly LevelRow[],
  from: number,
  to: number,
  { withPaid, milestonesFirst = false }: { withPaid: boolean; milestonesFirst?: boolean },
): string {
  const levels = rows.filter(({ warlv }) => warlv > from && warlv <= to);
  // Milestones have the highest `type`.
  if (milestonesFirst) levels.sort((a, b) => b.type - a.type || a.id - b.id);
  return levels
    .flatMap(({ freerewards, payrewards }) => [freerewards, withPaid ? payrewards : ''])
    .filter(Boolean)
    .join(',');
}
