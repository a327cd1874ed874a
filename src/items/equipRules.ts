import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';

/** Rules for the player's equipment, used by the client and the game server. */

type Find<R> = (id: number) => R | undefined;

interface GemRow {
  nxtId: number;
  /** Price to make this gem: silver, and gems of the level below. */
  cost: string;
}

/** Ids of the game features that unlock the suits, in the order of the suits. */
export const SUIT_FUNCTIONS: readonly number[] = [FunctionManageIdx.EQUIP_SUIT_1, FunctionManageIdx.EQUIP_SUIT_2];
const BONUS_COUNTS = [2, 4, 6, 8];
/** Number of gems of a level that make one gem of the next level. */
const GEMS_FOR_ONE = 4;
/** Number of gems from the bag that upgrade a gem in its socket: one less, because the gem in the socket counts too. */
export const GEMS_BESIDE_SET = GEMS_FOR_ONE - 1;

/** The set that a piece belongs to: the two digits before the last one of its id. */
export function setOf(itemId: number): number {
  return Math.floor(itemId / 10) % 100;
}

interface SetBonus {
  set: number;
  quality: number;
  /** Number of pieces that the bonus needs. */
  num: number;
}

/** Bonuses for wearing pieces of the same set. The quality of each bonus is the best one that enough pieces reach. */
export function setBonuses(pieces: readonly { itemId: number; quality: number }[]): SetBonus[] {
  const sets = new Map<number, number[]>();
  for (const { itemId, quality } of pieces) sets.set(setOf(itemId), [...(sets.get(setOf(itemId)) ?? []), quality]);
  return [...sets]
    .sort(([a], [b]) => a - b)
    .flatMap(([set, qualities]) => {
      const falling = qualities.sort((a, b) => b - a);
      return BONUS_COUNTS.filter((num) => num <= falling.length).map((num) => ({
        set,
        quality: falling[num - 1],
        num,
      }));
    });
}

/** Set bonuses by quality and number of pieces, read from "quality-pieces-attribute,attribute;…". */
export function readSetBonuses(text: string): Record<number, Record<number, string[]>> {
  const bonuses: Record<number, Record<number, string[]>> = {};
  for (const entry of splitList(text, ';')) {
    // The text of an attribute can contain a minus sign.
    const [quality, pieces, ...attributes] = entry.split('-');
    ((bonuses[Number(quality)] ??= {})[Number(pieces)] ??= []).push(...splitList(attributes.join('-')));
  }
  return bonuses;
}

export function intensifyRowId(suit: number, level: number): number {
  return 10000 * suit + level + 1;
}

interface PlaceStep {
  place: number;
  level: number;
  cost: string;
}

interface Intensifying {
  suit: number;
  /** Current levels by place of the suit: 1 is the weapon, 2 the helmet, and so on up to 8. */
  levels: Readonly<Record<number, number>>;
  places: readonly number[];
  /** Number of levels to add to each place. */
  count: number;
  /** Highest level that the player's level allows. */
  most: number;
}

/**
 * The next levels of these places of a suit with their costs. Each place has its own list; the place with the lowest
 * level comes first.
 */
export function intensifySteps(
  { suit, levels, places, count, most }: Intensifying,
  find: Find<{ cost: string }>,
): PlaceStep[][] {
  const levelOf = (place: number) => levels[place] ?? 0;
  const stepsOf = (place: number) => {
    const steps: PlaceStep[] = [];
    for (let level = levelOf(place) + 1; level <= Math.min(levelOf(place) + count, most); level++) {
      const row = find(intensifyRowId(suit, level));
      if (!row) break;
      steps.push({ place, level, cost: row.cost });
    }
    return steps;
  };
  return [...places].sort((a, b) => levelOf(a) - levelOf(b)).map(stepsOf);
}

export function resonanceRowId(suit: number, level: number): number {
  return 1000 * suit + level + 1;
}

/**
 * Resonance level of a suit, which gives a bonus for the levels of all its places. A level is reached when their sum is
 * at least `factor` times the `lv` of its row.
 */
export function resonanceLevel(
  suit: number,
  levels: readonly number[],
  factor: number,
  find: Find<{ lv: number }>,
): number {
  const sum = levels.reduce((total, level) => total + level, 0);
  let reached = 0;
  for (
    let next = find(resonanceRowId(suit, 1));
    next && sum >= factor * next.lv;
    next = find(resonanceRowId(suit, reached + 1))
  )
    reached++;
  return reached;
}

/**
 * Chance of each quality for a forged piece, by the qualities of its materials. `weights` is a list of
 * "quality:weight".
 */
export function forgeChances(
  weights: string,
  materials: readonly { quality: number; count: number }[],
): Record<number, number> {
  const weightOf = new Map(weights.split(',').map((pair) => pair.split(':').map(Number) as [number, number]));
  const shares: Record<number, number> = {};
  for (let quality = 1; quality <= GameDataConfig.MAX_EQUIP_QUALITY; quality++) {
    shares[quality] = materials.reduce(
      (sum, one) => (one.quality === quality ? sum + (weightOf.get(quality) ?? 0) * one.count : sum),
      0,
    );
  }
  const total = Object.values(shares).reduce((sum, share) => sum + share, 0);
  for (const quality in shares) shares[quality] = total ? shares[quality] / total : 0;
  return shares;
}

interface GemUpgrade {
  /** Number of gems that must be combined from lower ones for the upgrade, by gem id. */
  made: Map<number, number>;
  /** Number of gems used from the bag, by gem id. */
  used: Map<number, number>;
}

/**
 * Upgrades a gem in its socket by one level with gems from the bag, including lower ones. Null if there are too few
 * gems or no next level.
 */
export function gemUpgrade(gem: number, countInBag: (id: number) => number, find: Find<GemRow>): GemUpgrade | null {
  const next = find(gem)?.nxtId ?? -1;
  if (next <= 0) return null;
  const made = new Map([[next, 1]]);
  const used = new Map<number, number>();
  let current = gem;
  let needed = GEMS_BESIDE_SET;
  while (!made.has(current)) {
    const taken = Math.min(countInBag(current), needed);
    if (taken) used.set(current, taken);
    if (taken === needed) return { made, used };
    made.set(current, needed - taken);
    needed = GEMS_FOR_ONE * (needed - taken);
    current = lowerGem(find(current)?.cost);
    if (!current) return null;
  }
  return null;
}

function lowerGem(cost: string | undefined): number {
  return Number((cost ?? '').split(',')[1]?.split(':')[1] ?? 0);
}

/** Price in silver for making these gems. */
export function gemPrice(made: ReadonlyMap<number, number>, find: Find<GemRow>): number {
  let price = 0;
  for (const [gem, count] of made) {
    const silver = (find(gem)?.cost ?? '')
      .split(',')
      .map((entry) => entry.split(':').map(Number))
      .find(([, id]) => id === GameDataConfig.RESOURCE_ID_SILVER);
    price += (silver?.[2] ?? 0) * count;
  }
  return price;
}
