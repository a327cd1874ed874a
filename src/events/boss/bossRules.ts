// Rules of the world boss, shared by client and server.
import { purchaseCost } from '../../core/purchaseCost';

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
export function topBar(percent: number, bars: number) {
  const latticeHp = 100 / bars;
  // `1e-9` removes the rounding error of the division, for example with 29 bars.
  const hpNum = Math.ceil((percent * bars) / 100 - 1e-9) - 1;
  return { hpNum, latticeHp, latticeHpMin: percent && percent - hpNum * latticeHp };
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

/** Price of the next five buffs. The discount applies only if five are left to buy. */
export function packPrice(prices: readonly number[], bought: number, most: number): BuffPack {
  const count = Math.max(0, Math.min(BUFFS_PER_PACK, most - bought));
  const full = purchaseCost(prices, bought, count);
  const isCheaper = count === BUFFS_PER_PACK;
  return { price: isCheaper ? Math.ceil(Math.round(full * PACK_DISCOUNT_FACTOR * 100) / 100) : full, full, isCheaper };
}

interface RankRow {
  rankMin: number;
  rankMax: number;
  /** Lowest world level for this reward. Rows with 0 are never used. */
  param: number;
  reward: string;
}

/** Reward for a rank. If several rows match, the one with the highest required world level counts. */
export function rankReward(rows: readonly RankRow[], rank: number, worldLevel: number): string {
  let best = { param: 0, reward: '' };
  for (const row of rows)
    if (row.rankMin <= rank && rank <= row.rankMax && worldLevel >= row.param && row.param > best.param) best = row;
  return best.reward;
}

/** Number of ranks that the server sends to all players. */
export const PLACES_SENT = 100;

/** Number of each boss in the tables of rewards. */
export const BOSS_KINDS: Record<number, number> = { [BossActivityID.WMAPBoss]: 1, [BossActivityID.RMAPBoss]: 2 };
