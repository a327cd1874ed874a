import { GameDataConfig } from '../core/GameDataConfig';
import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import type { TextId } from '../core/texts';
import { PubTab } from './PubTab';

// Rules for the pools (sets of rewards that a draw can bring) and for guaranteed rewards, shared by client and server.

export type ShownRow = TableRows['RateShow'];
type Gate = { unlock: unknown; lv: unknown; cityId: unknown };

/** Data of a player on which the contents of his pools depend. */
export interface PoolPlayer {
  recruitLevel: number;
  clearedCities: number;
  /** Heroes that the player has chosen permanently for the senior pool, in the order of his choices. */
  optional: readonly number[];
  hasHero(id: number): boolean;
  hasTroop(id: number): boolean;
}

export interface PoolTables {
  shown: readonly ShownRow[];
  wishes: readonly TableRows['WISH_BOX'][];
  godWishes: readonly TableRows['RATE_GOD'][];
  /** Heroes among which the player can choose for the senior pool. */
  candidates: readonly number[];
  item(id: number): { type: unknown; data: unknown } | undefined;
  /** Id of the hero who comes with a troop type; 0 for none. */
  heroOfTroop(id: number): number;
}

const FREE = 0;
const OWNED = 1;
const OPTIONAL = 4;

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

export const poolOfKind = (kind: number): PubTab | undefined =>
  ([0, 1, 2, 4, 10, 11, 12] as PubTab[]).find((tab) => POOL_KINDS[tab] === kind);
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
  const sizes = splitList(steps).map(Number);
  let left = total;
  for (const size of sizes) {
    if (left < size) return size - left;
    left -= size;
  }
  return leftOfPeriod(left, sizes[sizes.length - 1]);
}

// Contents of the pools

export const optionalLevels = (tables: PoolTables): number[] =>
  tables.wishes.filter(({ unlock }) => unlock === OPTIONAL).map(({ lv }) => lv);
export const openChoices = (tables: PoolTables, player: PoolPlayer): number =>
  optionalLevels(tables).filter((lv) => lv <= player.recruitLevel).length;

/** Hero that the player has chosen for recruit level `lv`; 0 for none. */
export const chosenFor = (tables: PoolTables, player: PoolPlayer, lv: number): number =>
  player.optional[optionalLevels(tables).indexOf(lv)] ?? 0;

export function isHeroInPool({ unlock, lv, cityId }: Gate, hero: number, player: PoolPlayer): boolean {
  if (Number(lv) > player.recruitLevel || Number(cityId) > player.clearedCities) return false;
  return [FREE, OPTIONAL].includes(Number(unlock)) || (Number(unlock) === OWNED && player.hasHero(hero));
}

export function isTroopInPool(armyunlock: unknown, troop: number, tables: PoolTables, player: PoolPlayer): boolean {
  return (
    Number(armyunlock) === FREE ||
    (Number(armyunlock) === OWNED && (player.hasTroop(troop) || player.hasHero(tables.heroOfTroop(troop))))
  );
}

export interface PoolEntry {
  item: string;
  rate: number;
  /** The reward is shown, but cannot be drawn before the campaign battles of its city are won. */
  locked: boolean;
}

/**
 * Possible rewards of the pool with this `kind`; -1 for all pools. `season` (100 * season of the four servers + number
 * of its set of heroes) selects the rows of the cross-server pool.
 */
export function poolEntries(tables: PoolTables, player: PoolPlayer, kind = -1, season = -1): PoolEntry[] {
  return tables.shown.flatMap((row) => {
    if (kind === POOL_KINDS[PubTab.CROSS_SERVER] && row.Season && row.Season !== season) return [];
    if (kind !== -1 && row.type !== kind) return [];
    const [type, id, count] = row.item.split(':').map(Number);
    const listed = (item: string, locked = false): PoolEntry[] => [{ item, rate: Number(row.rate), locked }];
    const isItem = type === GameDataConfig.COST_TYPE_ITEM;
    if (isItem && row.cityId > player.clearedCities) return [];
    const item = isItem ? tables.item(id) : undefined;
    const belongsTo = Number(String(item?.data ?? '').split(':')[0]);
    const troop =
      type === GameDataConfig.COST_TYPE_ARMY
        ? id
        : Number(item?.type) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT
          ? belongsTo
          : 0;
    if (troop) return isTroopInPool(row.armyunlock, troop, tables, player) ? listed(row.item) : [];
    const named =
      type === GameDataConfig.COST_TYPE_HERO
        ? id
        : Number(item?.type) === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT
          ? belongsTo
          : 0;
    if (!named) return listed(row.item);
    const optional = row.unlock === OPTIONAL;
    const hero = optional ? chosenFor(tables, player, row.lv) : named;
    if (!hero) return [];
    const text = optional && !isItem ? `${type}:${hero}:${count}` : row.item;
    if (isHeroInPool(row, hero, player)) return listed(text);
    return row.unlock === FREE && row.cityId > 0 ? listed(text, true) : [];
  });
}

// Rules for wishes

/**
 * At some recruit levels the player chooses a hero permanently. Selects which heroes a wish box contains for such a
 * level: the chosen ones, the remaining candidates, or all candidates.
 */
export enum Choice {
  Chosen = 0,
  Left = 1,
  All = 2,
}

export const BOX_OF_SLOT: Partial<Record<PubTab, readonly (readonly number[])[]>> = {
  [PubTab.Senior]: [[2], [1], [1], [3]],
  [PubTab.God]: [[2, 3]],
  [PubTab.Army_Normal]: [[4], [5], [6]],
  [PubTab.Army_Senior]: [[7], [8], [9]],
};

function heroOf(entry: string): number {
  const [type, id] = entry.split(':').map(Number);
  return GameDataConfig.formatCostType(type) === GameDataConfig.COST_TYPE_HERO ? id : 0;
}

/**
 * Heroes or troop types that the player can wish for, by the id of their box (a box holds the candidates of one grade).
 * Null for a pool without wishes.
 */
export function wishBoxes(
  tables: PoolTables,
  player: PoolPlayer,
  tab: PubTab,
  choice = Choice.Chosen,
): Map<number, number[]> | null {
  const slots = BOX_OF_SLOT[tab];
  if (!slots) return null;
  const boxes = new Map<number, number[]>();
  const add = (box: number, id: number) => {
    const ids = boxes.get(box) ?? [];
    if (!ids.includes(id)) boxes.set(box, [...ids, id]);
  };
  const own = new Set(slots.flat());
  if (isTroopPool(tab)) {
    for (const { box, item, armyunlock } of tables.wishes)
      if (own.has(box) && isTroopInPool(armyunlock, item, tables, player)) add(box, item);
    return boxes;
  }
  for (const row of tab === PubTab.God ? tables.godWishes : tables.wishes) {
    const box = row.box;
    if (!own.has(box)) continue;
    const optional = row.unlock === OPTIONAL;
    const named = tab === PubTab.God ? heroOf(String(row.item)) : Number(row.item);
    const hero = optional && choice === Choice.Chosen ? chosenFor(tables, player, row.lv) : named;
    if (!hero || !isHeroInPool(row, hero, player)) continue;
    const choices =
      optional && choice !== Choice.Chosen
        ? tables.candidates.filter((id) => choice === Choice.All || !player.optional.includes(id))
        : [hero];
    for (const id of choices) add(box, id);
  }
  return boxes;
}

/** Number of open wish slots. The senior pool opens one slot at each number of draws in `thresholds`. */
export function openSlots(tab: PubTab, seniorTotal: number, thresholds: string): number {
  if (tab !== PubTab.Senior) return BOX_OF_SLOT[tab]?.length ?? 0;
  const opens = splitList(thresholds).map(Number);
  const next = opens.findIndex((total) => total > seniorTotal);
  return next < 0 ? opens.length : next;
}

export interface Wish {
  id: number;
  /** 0: the player has not drawn the wished hero or troop type yet; other values: he has. */
  state: number;
}

const MOST_SLOTS = 10;

/** Reads "slot:id:state,…" into a list with one entry per slot. */
export function readWishes(text: string): Wish[] {
  const wishes: Wish[] = [];
  for (const [slot, id = 0, state = 0] of splitList(text).map((entry) => entry.split(':').map(Number))) {
    if (Number.isInteger(slot) && slot >= 0 && slot < MOST_SLOTS) wishes[slot] = { id, state };
  }
  return Array.from(wishes, (wish) => wish ?? { id: 0, state: 0 });
}

export const wishText = (wishes: readonly Wish[]): string =>
  wishes.flatMap(({ id, state }, slot) => (id ? [`${slot}:${id}:${state}`] : [])).join(',');

/** First open slot without a wish; -1 for none. Slots for which there are no candidates are skipped. */
export function emptySlot(
  ids: readonly number[],
  open: number,
  tab: PubTab,
  boxes: Map<number, number[]> | null,
): number {
  for (let slot = 0; slot < open; slot++) {
    const offered = (BOX_OF_SLOT[tab]?.[slot] ?? []).some((box) => boxes?.get(box)?.length);
    if (offered && !(ids[slot] > 0)) return slot;
  }
  return -1;
}

// Gold prices of missing items

interface PriceTerms {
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
  const whole = Math.ceil(missing * price);
  return Math.max((held ? whole : Math.ceil((whole * rate) / 100)) + firsts * (firstPrice - price), 0);
}
