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

/** Values of the columns `unlock` and `armyunlock`: which players have a hero or troop type in their pool. */
export enum Unlock {
  ALL_PLAYERS = 0,
  /** Players who own the hero or troop type. */
  OWNERS = 1,
  /** The row does not mean the hero that it names, but the one whom the player chooses at the row's recruit level. */
  PLAYERS_CHOICE = 4,
}

/** Grades, as in the columns `potential` of heroes and `quality` of troop types. */
export enum UnitGrade {
  A = 3,
  S,
  SS,
  SSS,
}

/** Pass this as `kind` to get the rewards of all pools. */
export const ALL_KINDS = -1;

/** Pass this as `heroSet` for pools that do not change with the season. */
export const NO_HERO_SET = -1;

/** Key of a season's set of heroes in the cross-server pool, as in the column `Season`. `card` is the set's number. */
export const heroSetKey = (season: number, card: number): number => 100 * season + card;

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

// Contents of the pools

/** Recruit levels at which the player chooses a hero permanently for the senior pool. */
export const optionalLevels = (tables: PoolTables): number[] =>
  tables.wishes.filter(({ unlock }) => unlock === Unlock.PLAYERS_CHOICE).map(({ lv }) => lv);
/** Number of permanent choices that the player's recruit level allows, including those already made. */
export const openChoices = (tables: PoolTables, player: PoolPlayer): number =>
  optionalLevels(tables).filter((lv) => lv <= player.recruitLevel).length;

/** Hero that the player has chosen for recruit level `lv`; 0 for none. */
export const chosenFor = (tables: PoolTables, player: PoolPlayer, lv: number): number =>
  player.optional[optionalLevels(tables).indexOf(lv)] ?? 0;

/**
 * Whether a hero is in the player's pool. `unlock`, `lv` and `cityId` come from the hero's table row: he joins when the
 * player reaches a recruit level and has won a city of the campaign.
 */
export function isHeroInPool({ unlock, lv, cityId }: Gate, hero: number, player: PoolPlayer): boolean {
  const joinsLater = Number(lv) > player.recruitLevel || Number(cityId) > player.clearedCities;
  if (joinsLater) return false;
  if (Number(unlock) === Unlock.OWNERS) return player.hasHero(hero);
  return [Unlock.ALL_PLAYERS, Unlock.PLAYERS_CHOICE].includes(Number(unlock));
}

/** Whether a troop type is in the player's pool. Some are there only if he owns them or the hero who leads them. */
export function isTroopInPool(armyunlock: unknown, troop: number, tables: PoolTables, player: PoolPlayer): boolean {
  if (Number(armyunlock) === Unlock.ALL_PLAYERS) return true;
  if (Number(armyunlock) !== Unlock.OWNERS) return false;
  return player.hasTroop(troop) || player.hasHero(tables.heroOfTroop(troop));
}

export interface PoolEntry {
  item: string;
  rate: number;
  /** The reward is shown, but cannot be drawn before the campaign battles of its city are won. */
  locked: boolean;
}

/**
 * Possible rewards of the pool with this `kind`. `heroSet` (see `heroSetKey`) matters only in the cross-server pool.
 */
export function poolEntries(
  tables: PoolTables,
  player: PoolPlayer,
  kind = ALL_KINDS,
  heroSet = NO_HERO_SET,
): PoolEntry[] {
  return tables.shown
    .filter((row) => isRowOfPool(row, kind, heroSet))
    .flatMap((row) => entryOfRow(row, tables, player) ?? []);
}

/** Whether the row of a reward belongs to the pool. Some rows of the cross-server pool belong to one set of heroes. */
function isRowOfPool(row: ShownRow, kind: number, heroSet: number): boolean {
  const isOfOtherSet = kind === POOL_KINDS[PubTab.CROSS_SERVER] && !!row.Season && row.Season !== heroSet;
  return !isOfOtherSet && (kind === ALL_KINDS || row.type === kind);
}

/** What a table row adds to the player's pool; null if its reward is not there yet. */
function entryOfRow(row: ShownRow, tables: PoolTables, player: PoolPlayer): PoolEntry | null {
  const entry: PoolEntry = { item: row.item, rate: Number(row.rate), locked: false };
  const [type, id] = row.item.split(':').map(Number);
  const isItem = type === GameDataConfig.COST_TYPE_ITEM;
  // Heroes are shown as locked and items are not shown until the player wins the city.
  if (isItem && row.cityId > player.clearedCities) return null;
  const { hero, troop } = unitOfReward(type, id, tables);
  if (hero) return entryOfHero(entry, row, hero, tables, player);
  if (troop) return isTroopInPool(row.armyunlock, troop, tables, player) ? entry : null;
  return entry;
}

/**
 * The entry of a hero or his souls; null while he is not in the player's pool. A hero whom the player can unlock by
 * winning a city is in the pool, but locked.
 */
function entryOfHero(
  entry: PoolEntry,
  row: ShownRow,
  namedHero: number,
  tables: PoolTables,
  player: PoolPlayer,
): PoolEntry | null {
  // At some recruit levels, the player chooses a hero permanently. The row of such a level names any hero, and means the
  // chosen one.
  const isPlayersChoice = row.unlock === Unlock.PLAYERS_CHOICE;
  const hero = isPlayersChoice ? chosenFor(tables, player, row.lv) : namedHero;
  if (!hero) return null;
  const [type, , count] = row.item.split(':').map(Number);
  // Souls stay as they are, because their id is not that of a hero.
  const namesOtherHero = isPlayersChoice && type === GameDataConfig.COST_TYPE_HERO;
  const item = namesOtherHero ? `${type}:${hero}:${count}` : row.item;
  if (isHeroInPool(row, hero, player)) return { ...entry, item };
  const isUnlockedByCity = row.unlock === Unlock.ALL_PLAYERS && row.cityId > 0;
  return isUnlockedByCity ? { ...entry, item, locked: true } : null;
}

/** Id of the hero or troop type that a reward brings, as a whole or as souls; 0 for none. */
function unitOfReward(type: number, id: number, tables: PoolTables): { hero: number; troop: number } {
  if (type === GameDataConfig.COST_TYPE_HERO) return { hero: id, troop: 0 };
  if (type === GameDataConfig.COST_TYPE_ARMY) return { hero: 0, troop: id };
  const item = type === GameDataConfig.COST_TYPE_ITEM ? tables.item(id) : undefined;
  // The column `data` of a soul begins with the id of its hero or troop type.
  const owner = Number(String(item?.data ?? '').split(':')[0]);
  switch (Number(item?.type)) {
    case GameDataConfig.ITEM_TYPE_HERO_FRAGMENT:
      return { hero: owner, troop: 0 };
    case GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT:
      return { hero: 0, troop: owner };
    default:
      return { hero: 0, troop: 0 };
  }
}

// Rules for wishes

/**
 * At some recruit levels the player chooses a hero permanently. Selects which heroes a wish box contains for such a
 * level: the chosen ones, the remaining candidates, or all candidates.
 */
export enum Choice {
  CHOSEN = 0,
  NOT_CHOSEN_YET = 1,
  ALL = 2,
}

/**
 * Ids of the boxes. A box holds the heroes or troop types of one grade for which the player can wish. The pool of the
 * gods has a table of its own, so its ids occur twice.
 */
export const BoxId = {
  SENIOR_SS: 1,
  SENIOR_S: 2,
  SENIOR_SSS: 3,
  GOD_SSS: 2,
  GOD_SS: 3,
  TROOPS_A: 4,
  TROOPS_S: 5,
  TROOPS_SS: 6,
  SENIOR_TROOPS_S: 7,
  SENIOR_TROOPS_SS: 8,
  SENIOR_TROOPS_SSS: 9,
} as const;

/** Index of the senior pool's wish slot for an SSS hero. */
export const SSS_SLOT = 3;

/** Boxes with the candidates for each wish slot of a pool. */
export const BOX_OF_SLOT: Partial<Record<PubTab, readonly (readonly number[])[]>> = {
  [PubTab.Senior]: [[BoxId.SENIOR_S], [BoxId.SENIOR_SS], [BoxId.SENIOR_SS], [BoxId.SENIOR_SSS]],
  [PubTab.God]: [[BoxId.GOD_SSS, BoxId.GOD_SS]],
  [PubTab.Army_Normal]: [[BoxId.TROOPS_A], [BoxId.TROOPS_S], [BoxId.TROOPS_SS]],
  [PubTab.Army_Senior]: [[BoxId.SENIOR_TROOPS_S], [BoxId.SENIOR_TROOPS_SS], [BoxId.SENIOR_TROOPS_SSS]],
};

/** Id of the hero in a reward "type:id:count"; 0 if it is no hero. */
function heroOf(entry: string): number {
  const [type, id] = entry.split(':').map(Number);
  return GameDataConfig.formatCostType(type) === GameDataConfig.COST_TYPE_HERO ? id : 0;
}

/**
 * Heroes or troop types that the player can wish for, by the id of their box (a box holds the candidates of one grade).
 * Null for a pool without wishes. `choice` selects which heroes count where the player chooses one permanently.
 */
export function wishBoxes(
  tables: PoolTables,
  player: PoolPlayer,
  tab: PubTab,
  choice = Choice.CHOSEN,
): Map<number, number[]> | null {
  const boxesBySlot = BOX_OF_SLOT[tab];
  if (!boxesBySlot) return null;
  const boxesOfPool = boxesBySlot.flat();
  const candidates = isTroopPool(tab) ? troopCandidates(tables, player) : heroCandidates(tables, player, tab, choice);
  const idsByBox = new Map<number, number[]>();
  for (const { box, id } of candidates) {
    if (!boxesOfPool.includes(box)) continue;
    const idsInBox = idsByBox.get(box) ?? [];
    if (!idsInBox.includes(id)) idsByBox.set(box, [...idsInBox, id]);
  }
  return idsByBox;
}

/** A hero or troop type that the player can wish for, and the id of its box. */
interface Candidate {
  box: number;
  id: number;
}

const troopCandidates = (tables: PoolTables, player: PoolPlayer): Candidate[] =>
  tables.wishes
    .filter(({ item: troop, armyunlock }) => isTroopInPool(armyunlock, troop, tables, player))
    .map(({ box, item: troop }) => ({ box, id: troop }));

/**
 * Heroes that the player can wish for. The pool of the gods has a table of its own, which names them as rewards
 * "type:id:count" instead of by their id.
 */
function heroCandidates(tables: PoolTables, player: PoolPlayer, tab: PubTab, choice: Choice): Candidate[] {
  const rows =
    tab === PubTab.God
      ? tables.godWishes.map((row) => ({ ...row, hero: heroOf(String(row.item)) }))
      : tables.wishes.map((row) => ({ ...row, hero: Number(row.item) }));
  return rows.flatMap((row) => heroesOfWishRow(row, tables, player, choice).map((id) => ({ box: row.box, id })));
}

/**
 * Heroes that a table row adds to its wish box. Some rows mean a hero whom the player chooses permanently. `choice` says
 * whether such a row adds the chosen hero, all candidates, or only those who are not chosen yet.
 */
function heroesOfWishRow(
  row: Gate & { hero: number },
  tables: PoolTables,
  player: PoolPlayer,
  choice: Choice,
): number[] {
  const isInPool = (hero: number) => !!hero && isHeroInPool(row, hero, player);
  const isPlayersChoice = row.unlock === Unlock.PLAYERS_CHOICE;
  if (!isPlayersChoice) return [row.hero].filter(isInPool);
  if (choice === Choice.CHOSEN) return [chosenFor(tables, player, Number(row.lv))].filter(isInPool);
  // All candidates join the pool at the same time as the hero that the row names.
  if (!isInPool(row.hero)) return [];
  const { optional: chosenHeroes } = player;
  return tables.candidates.filter((id) => choice === Choice.ALL || !chosenHeroes.includes(id));
}

/** Number of open wish slots. The senior pool opens one slot at each number of draws in `thresholds`. */
export function openSlots(tab: PubTab, seniorTotal: number, thresholds: string): number {
  if (tab !== PubTab.Senior) return BOX_OF_SLOT[tab]?.length ?? 0;
  const totals = splitList(thresholds).map(Number);
  const firstClosedSlot = totals.findIndex((total) => total > seniorTotal);
  return firstClosedSlot < 0 ? totals.length : firstClosedSlot;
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
  wishes: readonly number[],
  openCount: number,
  tab: PubTab,
  candidates: Map<number, number[]> | null,
): number {
  for (let slot = 0; slot < openCount; slot++) {
    const boxes = BOX_OF_SLOT[tab]?.[slot] ?? [];
    const hasCandidates = boxes.some((box) => candidates?.get(box)?.length);
    const hasWish = wishes[slot] > 0;
    if (hasCandidates && !hasWish) return slot;
  }
  return -1;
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
