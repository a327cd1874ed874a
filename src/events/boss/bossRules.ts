// What a fight against the boss of the whole server costs and brings, for the game and for the server.
import { purchaseCost } from '../../core/purchaseCost';

/** Activities that bring a boss. */
export enum BossActivityID {
  /** Fought in a window of its own. */
  WMAPBoss = 21,
  /** Marches over the wide land. */
  RMAPBoss = 59,
}

/** Of a boss with several bars: how many are left below the uppermost, what each holds, and what that one still has. */
export function topBar(percent: number, bars: number) {
  const latticeHp = 100 / bars;
  // Shares such as those of 29 bars are not exact.
  const hpNum = Math.ceil((percent * bars) / 100 - 1e-9) - 1;
  return { hpNum, latticeHp, latticeHpMin: percent && percent - hpNum * latticeHp };
}

/** Settings for lines over the boss: seconds that may be saved up, and that each line costs. The last is what hasty players read. */
export const LINES = { most: 912021, cost: 912022, tooFast: 912050 } as const;

export const PACK = 5;
const PACK_SHARE = 0.8;

export interface BuffPack {
  price: number;
  /** Without the discount. */
  full: number;
  isCheaper: boolean;
}

/** Five at once cost less, unless there are no five left to buy. */
export function packPrice(prices: readonly number[], bought: number, most: number): BuffPack {
  const count = Math.max(0, Math.min(PACK, most - bought));
  const full = purchaseCost(prices, bought, count);
  const isCheaper = count === PACK;
  return { price: isCheaper ? Math.ceil(Math.round(full * PACK_SHARE * 100) / 100) : full, full, isCheaper };
}

interface RankRow {
  rankMin: number;
  rankMax: number;
  /** The least world level, above 0. */
  param: number;
  reward: string;
}

/** Of the rows that cover a rank, the one for the highest world level that is reached. */
export function rankReward(rows: readonly RankRow[], rank: number, worldLevel: number): string {
  let best = { param: 0, reward: '' };
  for (const row of rows)
    if (row.rankMin <= rank && rank <= row.rankMax && worldLevel >= row.param && row.param > best.param) best = row;
  return best.reward;
}

/** So many of the best are told to everybody. */
export const PLACES_TOLD = 100;

/** Rows of prizes name the boss by these. */
export const BOSS_KINDS: Record<number, number> = { [BossActivityID.WMAPBoss]: 1, [BossActivityID.RMAPBoss]: 2 };
