import { GameDataConfig } from '../core/GameDataConfig';

// Rules for upgrading gems, used by the client and the game server. Each kind of gem, such as rubies, has an item for
// each level. Four gems of a level make one of the next level.

type Find<R> = (id: number) => R | undefined;

interface GemRow {
  nxtId: number;
  /** Price to make this gem: silver, and gems of the level below. */
  cost: string;
}

/** Number of gems of a level that make one gem of the next level. */
const GEMS_FOR_ONE = 4;
/** Number of gems from the bag that upgrade a gem in its socket: one less, because the gem in the socket counts too. */
export const GEMS_BESIDE_SET = GEMS_FOR_ONE - 1;

interface GemUpgrade {
  /** Number of gems that must be combined from lower ones for the upgrade, by gem id. */
  made: Map<number, number>;
  /** Number of gems used from the bag, by gem id. */
  used: Map<number, number>;
}

/**
 * Upgrades a gem in its socket by one level, with three more gems of its level. Missing ones are made from four gems of
 * the level below each, and so on: with two gems of level 4 in the bag, the third is made from four of level 3. Null if
 * there are too few gems or no next level.
 */
export function gemUpgrade(gem: number, countInBag: (id: number) => number, findRow: Find<GemRow>): GemUpgrade | null {
  const upgradedGem = findRow(gem)?.nxtId ?? -1;
  if (upgradedGem <= 0) return null;
  const made = new Map([[upgradedGem, 1]]);
  const used = new Map<number, number>();
  let neededGem = gem;
  let neededCount = GEMS_BESIDE_SET;
  while (neededGem) {
    // Only a faulty table names a gem as its own ingredient.
    if (made.has(neededGem)) return null;
    const fromBag = Math.min(countInBag(neededGem), neededCount);
    if (fromBag) used.set(neededGem, fromBag);
    const missing = neededCount - fromBag;
    if (!missing) return { made, used };
    // The missing gems are made from those of the level below.
    made.set(neededGem, missing);
    neededGem = gemBelow(findRow(neededGem)?.cost);
    neededCount = GEMS_FOR_ONE * missing;
  }
  return null;
}

/** The gem of the level below, from a price such as "3:10002:500,3:110101:4"; 0 for none. */
function gemBelow(cost: string | undefined): number {
  return Number((cost ?? '').split(',')[1]?.split(':')[1] ?? 0);
}

/** Price in silver for making these gems. The table's prices list silver and gems, such as "3:10002:500,3:110101:4". */
export function gemPrice(made: ReadonlyMap<number, number>, find: Find<GemRow>): number {
  let price = 0;
  for (const [gem, count] of made) {
    const costs = (find(gem)?.cost ?? '').split(',').map((entry) => entry.split(':').map(Number));
    const [, , silver = 0] = costs.find(([, id]) => id === GameDataConfig.RESOURCE_ID_SILVER) ?? [];
    price += silver * count;
  }
  return price;
}
