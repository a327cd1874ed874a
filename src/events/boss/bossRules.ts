// Rules of the world boss, shared by client and server.
import { purchaseCost } from '../../core/purchaseCost';
import { clamp } from '../../engine/clamp';

/** Ids of activities with a boss. */
export enum BossActivityID {
  /** The boss is fought in his own window. */
  WMAPBoss = 21,
  /** The boss marches across the field map. */
  RMAPBoss = 59,
}

/**
 * Divides the health of a boss into bars. Returns the number of full bars below the top one, the size of a bar, and
 * what is left in the top one, both in percent of the whole health.
 */
export function topBar(healthPercent: number, barCount: number) {
  const latticeHp = 100 / barCount;
  // `1e-9` removes the rounding error of the division, for example with 29 bars.
  const hpNum = Math.ceil((healthPercent * barCount) / 100 - 1e-9) - 1;
  return { hpNum, latticeHp, latticeHpMin: healthPercent && healthPercent - hpNum * latticeHp };
}

/**
 * Settings for chat lines at the boss: the most seconds of credit that a player can save up, the seconds that each line
 * costs, and the text for a player without enough credit.
 */
export const LINES = { most: 912021, cost: 912022, tooFast: 912050 } as const;

export const BUFFS_PER_PACK = 5;
const PACK_DISCOUNT_FACTOR = 0.8;

export interface BuffPack {
  price: number;
  /** Price without the discount. */
  full: number;
  isCheaper: boolean;
}

/**
 * Price of the next five buffs, or of all that the player may still buy if they are fewer. Only a full pack of five has
 * a discount. `prices` are those of the first buff, the second and so on.
 */
export function packPrice(prices: readonly number[], bought: number, mostBuffs: number): BuffPack {
  const count = clamp(mostBuffs - bought, 0, BUFFS_PER_PACK);
  const full = purchaseCost(prices, bought, count);
  const isCheaper = count === BUFFS_PER_PACK;
  if (!isCheaper) return { price: full, full, isCheaper };
  // Rounded to hundredths first: `ceil` would turn a tiny error of the multiplication into one more gold.
  const discountedPrice = Math.round(full * PACK_DISCOUNT_FACTOR * 100) / 100;
  return { price: Math.ceil(discountedPrice), full, isCheaper };
}

interface RankRow {
  rankMin: number;
  rankMax: number;
  /** Lowest world level for this reward. Rows with 0 are never used. */
  param: number;
  reward: string;
}

/**
 * Reward for a rank. Rewards grow with the world level: of the rows for this rank, the one with the highest level that
 * the world has reached counts.
 */
export function rankReward(rows: readonly RankRow[], rank: number, worldLevel: number): string {
  let best = { param: 0, reward: '' };
  for (const row of rows) {
    const isForRank = row.rankMin <= rank && rank <= row.rankMax;
    const { param: requiredLevel } = row;
    if (isForRank && worldLevel >= requiredLevel && requiredLevel > best.param) best = row;
  }
  return best.reward;
}

/** Number of ranks that the server sends to all players. */
export const PLACES_SENT = 100;

/** Number of each boss in the tables of rewards. */
export const BOSS_KINDS: Record<number, number> = { [BossActivityID.WMAPBoss]: 1, [BossActivityID.RMAPBoss]: 2 };
