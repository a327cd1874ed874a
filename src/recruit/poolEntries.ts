import { GameDataConfig } from '../core/GameDataConfig';
import type { TableRows } from '../core/TableRows';
import { POOL_KINDS } from './poolRules';
import { PubTab } from './PubTab';

// Which rewards a player can draw from a pool, by the rules that client and server share. Most heroes are in the pool
// of every player. Others join at a recruit level, after the player has won a city, or only if he owns them already. At
// some recruit levels, the player himself chooses a hero, who then stays in his senior pool (`Unlock.PLAYERS_CHOICE`).
//
// The tables name each pool by a number, its `kind` (see `POOL_KINDS`).

export type ShownRow = TableRows['RateShow'];

/** The columns of a hero's table row that decide whether he is in a player's pool. */
export interface Gate {
  /** Which players can have the hero: a value of `Unlock`. */
  unlock: unknown;
  /** Recruit level that the player must have reached. */
  lv: unknown;
  /** Number of the campaign city that the player must have won; 0 for none. */
  cityId: unknown;
}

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

/** Pass this as `kind` to get the rewards of all pools. */
export const ALL_KINDS = -1;

/** Pass this as `heroSet` for pools that do not change with the season. */
export const NO_HERO_SET = -1;

/** Key of a season's set of heroes in the cross-server pool, as in the column `Season`. `card` is the set's number. */
export const heroSetKey = (season: number, card: number): number => 100 * season + card;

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
  const [type, id, count] = row.item.split(':').map(Number);
  const entry: PoolEntry = { item: row.item, rate: Number(row.rate), locked: false };
  // Items, also the souls of heroes, are hidden until the player wins the city. Heroes are shown as locked (see below).
  const isItem = type === GameDataConfig.COST_TYPE_ITEM;
  if (isItem && row.cityId > player.clearedCities) return null;
  const { hero: namedHero, troop } = unitOfReward(type, id, tables);
  if (troop) return isTroopInPool(row.armyunlock, troop, tables, player) ? entry : null;
  if (!namedHero) return entry;

  // The row of a permanent choice names any hero, and means the one whom the player has chosen.
  const isPlayersChoice = row.unlock === Unlock.PLAYERS_CHOICE;
  const hero = isPlayersChoice ? chosenFor(tables, player, row.lv) : namedHero;
  if (!hero) return null;
  // Souls stay as they are, because their id is not that of a hero.
  if (isPlayersChoice && type === GameDataConfig.COST_TYPE_HERO) entry.item = `${type}:${hero}:${count}`;
  if (isHeroInPool(row, hero, player)) return entry;

  const canBeUnlockedByCity = row.unlock === Unlock.ALL_PLAYERS && row.cityId > 0;
  return canBeUnlockedByCity ? { ...entry, locked: true } : null;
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

/** Whether a hero is in the player's pool and can be drawn. The first parameter is his table row. */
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

/** Recruit levels at which the player chooses a hero permanently for the senior pool. */
export const optionalLevels = (tables: PoolTables): number[] =>
  tables.wishes.filter(({ unlock }) => unlock === Unlock.PLAYERS_CHOICE).map(({ lv }) => lv);

/** Number of permanent choices that the player's recruit level allows, including those already made. */
export const openChoices = (tables: PoolTables, player: PoolPlayer): number =>
  optionalLevels(tables).filter((lv) => lv <= player.recruitLevel).length;

/** Hero that the player has chosen for recruit level `lv`; 0 for none. */
export const chosenFor = (tables: PoolTables, player: PoolPlayer, lv: number): number =>
  player.optional[optionalLevels(tables).indexOf(lv)] ?? 0;
