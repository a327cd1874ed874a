import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import type { TextId } from '../core/texts';
import { PubTab } from './PubTab';

// The pools (sets of rewards that a draw can bring) and the prices of draws, shared by client and server.
// `poolEntries` has the contents of the pools.

/** Grades, as in the columns `potential` of heroes and `quality` of troop types. */
export enum UnitGrade {
  A = 3,
  S,
  SS,
  SSS,
}

/** Value of `type` for each pool in tables and requests. */
export const POOL_KINDS: Record<PubTab, number> = {
  [PubTab.Senior]: 1,
  [PubTab.Normal]: 2,
  [PubTab.God]: 3,
  [PubTab.CROSS_SERVER]: 4,
  [PubTab.HERORECUIT]: 5,
  [PubTab.Army_Normal]: 6,
  [PubTab.Army_Senior]: 7,
};

/** Text ids of the pools' names. */
export const POOL_TITLES: Record<PubTab, TextId> = {
  [PubTab.Normal]: 702214,
  [PubTab.Senior]: 702215,
  [PubTab.God]: 702264,
  [PubTab.CROSS_SERVER]: 702300,
  [PubTab.HERORECUIT]: 713050,
  [PubTab.Army_Normal]: 110203,
  [PubTab.Army_Senior]: 110202,
};

const ALL_POOLS = Object.keys(POOL_KINDS).map(Number) as PubTab[];

export const poolOfKind = (kind: number): PubTab | undefined => ALL_POOLS.find((tab) => POOL_KINDS[tab] === kind);
export const isTroopPool = (tab: PubTab): boolean => tab === PubTab.Army_Normal || tab === PubTab.Army_Senior;

/** Settings with the price in items, for one draw and for ten. */
export const DRAW_COSTS: Record<PubTab, readonly [one: SettingId, ten: SettingId]> = {
  [PubTab.Normal]: [701002, 701012],
  [PubTab.Senior]: [701003, 701004],
  [PubTab.God]: [701059, 701060],
  [PubTab.HERORECUIT]: [701080, 701081],
  [PubTab.CROSS_SERVER]: [Setting.SEASON_DRAW, Setting.SEASON_TEN_DRAWS],
  [PubTab.Army_Normal]: [702007, 702008],
  [PubTab.Army_Senior]: [Setting.SENIOR_TROOPS_DRAW, Setting.SENIOR_TROOPS_TEN_DRAWS],
};

/** Settings with the gold price of one missing item. */
export const ITEM_PRICES: Partial<Record<PubTab, SettingId>> = {
  [PubTab.Senior]: Setting.SENIOR_ITEM_PRICE,
  [PubTab.God]: Setting.GOD_ITEM_PRICE,
  [PubTab.HERORECUIT]: 701083,
};
/** Setting with the lower price of the first item each day. */
export const FIRST_PRICE = 701071;
/** Setting with the free draws of the common pool per day. */
export const FREE_COMMON = 701050;
/** Setting with the bonus reward for each item that a senior draw costs. */
export const BONUS_PER_TOKEN = 100172;
/** Settings with the bonus reward for each draw from a troop pool. */
export const TROOP_GIFTS: Partial<Record<PubTab, SettingId>> = {
  [PubTab.Army_Normal]: Setting.TROOPS_GIFT,
  [PubTab.Army_Senior]: Setting.SENIOR_TROOPS_GIFT,
};

// Guaranteed rewards

/** Draws left until the next guaranteed reward, which comes every `period` draws. Never 0. */
export const leftOfPeriod = (total: number, period: number): number => period - (total % period);

/**
 * Draws left until the next guaranteed reward. `steps` lists the numbers of draws from one such reward to the next; the
 * last number repeats.
 */
export function leftOfSteps(total: number, steps: string): number {
  const stepSizes = splitList(steps).map(Number);
  let drawsSinceReward = total;
  for (const stepSize of stepSizes) {
    if (drawsSinceReward < stepSize) return stepSize - drawsSinceReward;
    drawsSinceReward -= stepSize;
  }
  return leftOfPeriod(drawsSinceReward, stepSizes[stepSizes.length - 1]);
}

// Gold prices of missing items

export interface PriceTerms {
  need: number;
  held: number;
  price: number;
  /** Reduced price of the first item that the player buys each day. */
  firstPrice?: number;
  /** Number of items in this purchase that have the lower price. */
  firsts?: number;
  /** Percentage of the price that the player pays. Applied only if `held` is 0. */
  rate?: number;
}

/** Gold price of the items that the player is missing. */
export function missingPrice({ need, held, price, firstPrice = price, firsts = 0, rate = 100 }: PriceTerms): number {
  const missing = Math.max(need - held, 0);
  if (!missing) return 0;
  const fullPrice = Math.ceil(missing * price);
  const priceAtRate = held ? fullPrice : Math.ceil((fullPrice * rate) / 100);
  const firstDiscount = firsts * (price - firstPrice);
  return Math.max(priceAtRate - firstDiscount, 0);
}
