import { GameDataConfig } from '../../core/GameDataConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';

// What the client and the server both reckon with.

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
  /** Ten times the row for its free reward, one more for the bought one. */
  records: readonly number[];
}

/** The kind of the war order that the task window shows. */
export const TASKS_ORDER = 100;

/** What is sold: the second line, alone and with levels; levels for gold, as often as the first setting says. */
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

/** What an order with levels still brings: there are none behind the last row. */
export const levelsGained = (rows: readonly LevelRow[], level: number, withOrder: number): number =>
  Math.max(0, Math.min(withOrder, (rows.at(-1)?.warlv ?? level) - level));

export const priceList = (setting: string) => splitList(setting).map((price) => Number(price.split(':')[2]));

/** The award ids of a level that wait for the player. */
export function openAwards(
  { id, warlv, freerewards, payrewards }: LevelRow,
  { level, isBuy, records }: Holder,
): number[] {
  if (level < warlv) return [];
  const free = freerewards && !records.includes(10 * id) ? [10 * id] : [];
  const paid = isBuy && payrewards && !records.includes(10 * id + 1) ? [10 * id + 1] : [];
  return [...free, ...paid];
}

/** The rewards of the levels above one and up to another; the milestones first when `sorted`. */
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
