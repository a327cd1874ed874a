import { cellKey, type Point } from '../../src/fieldmap/grid';
import { monsterPower, ElementType } from '../../src/fieldmap/rules';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import { existingRow, type Row } from '../core/tables';
import { type Quarry } from './quarries';

// Sites are the targets of marches on the treasure map: resources, monsters and ruins, by the key of their cell. Most
// come back again and again on the same places (`sitePlaces`, `siteRefills`). Other files add sites of their own, such
// as the chests of a treasure. `siteDrops` says what players get.

/** A target of marches on the treasure map: a resource, a monster or a ruin. */
export interface Site {
  /** Row in `HLMAPELEMENT`. */
  id: number;
  /** Amount of the resource that is left. */
  left: number;
  /** Health of a monster, from 0 to `FULL_HEALTH`. */
  health: number;
  /** Uids of the players who have searched a ruin or opened a coffer. */
  opened: number[];
  /** Only for a chest of a treasure: when gathering begins, in server seconds. */
  from?: number;
  /** The chest belongs to the beast's treasure, not to the king's. */
  isOfBeast?: true;
  /** The site is a coffer, which stays until midnight. */
  isCoffer?: true;
  quarry?: Quarry;
  /** Only for a monster that a player has summoned with an item. */
  called?: { by: number; item: number; at?: number };
  /** Only for a legendary hero: `life` is the strength that beats him, `wave` his row in `GODHERO`. */
  legend?: { type: number; life: number; wave: number };
}

/** What marches can do at a site: gather, hunt or search. */
export type SiteKind = ElementType.RESOURCE | ElementType.MONSTER | ElementType.RUIN;

export interface Sites {
  /** When missing sites were last put up again, in server seconds. */
  filled: number;
  all: Record<string, Site>;
}

export const SLICE = 'fieldSites';
saveByEntry(SLICE, 'all');
export const empty = (): Sites => ({ filled: -1, all: {} });

export const sitesOf = (server: GameServer): Readonly<Record<string, Site>> => server.world.bare(SLICE, empty).all;
/** Returns all sites. The caller may change only the one with this key. */
const changeAt = (server: GameServer, key: number): Record<string, Site> => server.world.entries(SLICE, empty, key);

export const siteAt = (server: GameServer, { x, y }: Point): Site | undefined => sitesOf(server)[cellKey(x, y)];

export function changeSite(server: GameServer, key: number, changes: Partial<Site>): Site {
  return Object.assign(changeAt(server, key)[key], changes);
}

export function addSite(server: GameServer, key: number, site: Site): void {
  changeAt(server, key)[key] = site;
}

export function removeSite(server: GameServer, key: number): void {
  delete changeAt(server, key)[key];
}

export const siteRow = (site: Site): Row<'HLMAPELEMENT'> => existingRow('HLMAPELEMENT', site.id);

/**
 * What a new site of this row contains: an item and its amount, which the table has as "type:item:amount". For ruins
 * and coffers, the amount is the number of players who can search them.
 */
export function contentsOf(element: number): { item: number; amount: number } {
  const [, item, amount] = existingRow('HLMAPELEMENT', element).data.split(':').map(Number);
  return { item, amount };
}

/**
 * Treasure chests are gathered like resources, legendary heroes and tracked monsters are hunted like other monsters.
 */
export const siteKindOf = (site: Site): SiteKind =>
  site.quarry || site.legend ? ElementType.MONSTER : site.from ? ElementType.RESOURCE : siteRow(site).type;
/** Whether the site is a chest of a treasure. Only chests have the time `from`, at which gathering begins. */
export const isChest = (site: Site | undefined): boolean => !!site?.from;
/** Whether the site is a chest of the king's treasure, not of the beast's. */
export const isKingsChest = (site: Site): boolean => isChest(site) && !site.isOfBeast;
/** Whether teams go to this site at their usual speed. To all other sites they go at their hunting speed. */
export const isGathered = (site: Site): boolean => siteRow(site).type === ElementType.RESOURCE && !site.quarry;
/** Strength that beats a monster. */
export const strengthOfSite = (site: Site): number => site.quarry?.power ?? monsterPower(siteRow(site).lv);

/** Number of players who can search a ruin or open a coffer. */
export const openersOf = (site: Site): number => contentsOf(site.id).amount;
