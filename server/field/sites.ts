import { HOUR, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import {
  areaCells,
  cellKey,
  cellOfKey,
  cellOfText,
  neighbours,
  type Point,
  TREASURE_MAP,
} from '../../src/fieldmap/grid';
import { monsterPower, MONSTER_ID_BASE, ElementType } from '../../src/fieldmap/rules';
import { zoneValue } from '../../src/fieldmap/plotRows';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import { row, type Row, setting, table } from '../core/tables';
import { canStand, isBridge } from './land';
import { type Quarry } from './quarries';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { FOOD, GOLD } from '../player/attributes';
import { ITEM } from '../player/rewards';
import { FULL_HEALTH } from './March';
import { OWN_REALM } from './realms';

// Sites are the targets of marches on the treasure map: resources, monsters and ruins. `findPlaces` spreads the places
// for them over the map. On these places `refillSites` puts up new sites again and again, and `dropOf` says what a site
// gives. Other files add sites of their own, such as the chests of a treasure.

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

export enum SiteKind {
  RESOURCE = 1,
  MONSTER = 2,
  RUIN = 10,
}

export type WireElement = Init<Messages['ProtoQinHuangTreasure.DestinationInfo']>;

/** Size in cells of the blocks into which the map is divided, so that sites are spread evenly. */
const BLOCK = { columns: 16, rows: 32 };
/** Number of cells that are tried for sites in each block. Cells on which no site can stand remain empty. */
const SITES_OF_BLOCK = { resources: 14, monsters: 9, ruins: 2 };
/** Ids in `HLMAPELEMENT`: a resource or ruin of level n has the number of its kind plus n. */
const RESOURCE_IDS = [1100, 1200, 1300, 1400, 1500];
const RUIN_ID_BASE = 3100;
/**
 * The map is divided into zones by the worth of its plots. Each zone is worth this much more than the one before, and
 * its sites have higher levels.
 */
const WORTH_PER_ZONE = 10;
/** Number of levels that the sites in one zone can have. */
const LEVELS_PER_ZONE = { resource: 2, monster: 4, ruin: 1 };
/** Distance from a start area, in cells, within which sites have the lowest levels. */
const NEAR_HOME = { columns: 9, rows: 36 };

interface Sites {
  /** When missing sites were last put up again, in server seconds. */
  filled: number;
  all: Record<string, Site>;
}

const SLICE = 'fieldSites';
saveByEntry(SLICE, 'all');
const empty = (): Sites => ({ filled: -1, all: {} });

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

export const siteRow = (site: Site): Row<'HLMAPELEMENT'> => row('HLMAPELEMENT', site.id)!;

/**
 * What a new site of this row contains: an item and its amount, which the table has as "type:item:amount". For ruins
 * and coffers, the amount is the number of players who can search them.
 */
export function contentsOf(element: number): { item: number; amount: number } {
  const [, item, amount] = row('HLMAPELEMENT', element)!.data.split(':').map(Number);
  return { item, amount };
}
/**
 * Treasure chests are gathered like resources, legendary heroes and tracked monsters are hunted like other monsters.
 */
export const siteKindOf = (site: Site): SiteKind =>
  site.quarry || site.legend ? SiteKind.MONSTER : site.from ? SiteKind.RESOURCE : siteRow(site).type;
/** Whether the site is a chest of a treasure. Only chests have the time `from`, at which gathering begins. */
export const isChest = (site: Site | undefined): boolean => !!site?.from;
/** Whether the site is a chest of the king's treasure, not of the beast's. */
export const isKingsChest = (site: Site): boolean => isChest(site) && !site.isOfBeast;
/** Whether teams go to this site at their usual speed. To all other sites they go at their hunting speed. */
export const isGathered = (site: Site): boolean => siteRow(site).type === SiteKind.RESOURCE && !site.quarry;
/** Strength that beats a monster. */
export const strengthOfSite = (site: Site): number => site.quarry?.power ?? monsterPower(siteRow(site).lv);

/** The central cells of all start areas. */
const startAreas = () => [...table('HLMAPAREA').values()].map(({ place }) => cellOfText(place));

export const worthOfPlot = (x: number, y: number): number =>
  zoneValue(
    x,
    y,
    [...table('HLMAPRESAREA').values()].sort((a, b) => b.id - a.id),
  );

/** Number of a cell's zone, from 1. Sites in higher zones have higher levels. */
const zoneOf = (x: number, y: number): number => Math.max(1, worthOfPlot(x, y) / WORTH_PER_ZONE);

const isNear = ({ x, y }: Point, home: Point): boolean =>
  Math.abs(x - home.x) <= NEAR_HOME.columns && Math.abs(y - home.y) <= NEAR_HOME.rows;

/** A cell on which a site comes back again and again, and the kind of that site. Neither ever changes. */
interface Place {
  cell: Point;
  kind: SiteKind;
  zone: number;
  /** Sites near a start area have the lowest levels. */
  isNearHome: boolean;
}

/** A random row in `HLMAPELEMENT` for a new site on a place: of the place's kind, with a level that fits its zone. */
function randomElement({ kind, zone, isNearHome }: Place, random: () => number): number {
  // Each zone has four levels: the monsters in zone 2 have the levels 5 to 8.
  const randomLevel = (levelsPerZone: number) => {
    const lowest = isNearHome ? 1 : levelsPerZone * (zone - 1) + 1;
    return lowest + Math.floor(levelsPerZone * random());
  };
  if (kind === SiteKind.MONSTER) return MONSTER_ID_BASE + randomLevel(LEVELS_PER_ZONE.monster);
  if (kind === SiteKind.RUIN) return RUIN_ID_BASE + randomLevel(LEVELS_PER_ZONE.ruin);
  const resource = RESOURCE_IDS[Math.floor(random() * RESOURCE_IDS.length)];
  return resource + randomLevel(LEVELS_PER_ZONE.resource);
}

let knownPlaces: ReadonlyMap<number, Place> | undefined;
/**
 * The places on which sites come back again and again, by cell key. Resources change their kind and level each time.
 */
const places = (): ReadonlyMap<number, Place> =>
  (knownPlaces ??= new Map(findPlaces().map((place) => [cellKey(place.cell.x, place.cell.y), place])));

/** Whether sites come back again and again on this cell, even if none is there at the moment. */
export const isPlace = ({ x, y }: Point): boolean => places().has(cellKey(x, y));

/** The top left cells of the blocks into which the map is divided. */
function blocks(): Point[] {
  const corners: Point[] = [];
  for (let x = 0; x < TREASURE_MAP.columns; x += BLOCK.columns)
    for (let y = 0; y < TREASURE_MAP.rows; y += BLOCK.rows) corners.push({ x, y });
  return corners;
}

/**
 * Spreads the places for sites over the map, outside the start areas and never side by side. In each block of the map,
 * one random cell is tried for each site that the block should have. The random numbers are the same each time, so the
 * places are too.
 */
function findPlaces(): Place[] {
  const homes = startAreas();
  const withNeighbours = (cell: Point) => [cell, ...neighbours(cell.x, cell.y)].map(({ x, y }) => cellKey(x, y));
  const takenCells = new Set(homes.flatMap((home) => areaCells(home)).flatMap(withNeighbours));
  const isFree = (cell: Point) =>
    canStand(cell) && !isBridge(cell) && !withNeighbours(cell).some((key) => takenCells.has(key));
  // One entry for each site that a block should have.
  const kindsInBlock = [
    ...Array<SiteKind>(SITES_OF_BLOCK.resources).fill(SiteKind.RESOURCE),
    ...Array<SiteKind>(SITES_OF_BLOCK.monsters).fill(SiteKind.MONSTER),
    ...Array<SiteKind>(SITES_OF_BLOCK.ruins).fill(SiteKind.RUIN),
  ];

  const places: Place[] = [];
  for (const { x: left, y: top } of blocks()) {
    const random = seeded(cellKey(left, top) + 1);
    for (const kind of kindsInBlock) {
      const cell = {
        x: left + Math.floor(random() * BLOCK.columns),
        y: top + Math.floor(random() * BLOCK.rows),
      };
      if (!isFree(cell)) continue;
      takenCells.add(cellKey(cell.x, cell.y));
      const isNearHome = homes.some((home) => isNear(cell, home));
      places.push({ cell, kind, zone: zoneOf(cell.x, cell.y), isNearHome });
    }
  }
  return places;
}

/** The last or next hour at which all sites come back, in server seconds; 0 if the setting has no hours. */
function refillAt(now: number, which: 'last' | 'next'): number {
  const refillHours = setting(Setting.FIELD_REFILLS).split(',').map(Number);
  // Hours are counted from today's midnight: -2 is 22:00 yesterday, 25 is 1:00 tomorrow.
  const isRefill = (hour: number) => refillHours.includes((hour + 24) % 24);
  const today = midnight(now);
  const hourNow = Math.floor((now - today) / HOUR);
  const nearestFirst = Array.from({ length: 24 }, (_, i) => (which === 'last' ? hourNow - i : hourNow + 1 + i));
  const refillHour = nearestFirst.find(isRefill);
  return refillHour === undefined ? 0 : today + refillHour * HOUR;
}

export const hoursToRefill = (now: number): number => (refillAt(now, 'next') - now) / HOUR;

/** Whether an ordinary resource, monster or ruin stands on a bridge. Worlds saved by earlier versions contain some. */
const isInTheWay = (key: number, { from, isCoffer, quarry, called, legend }: Site): boolean =>
  isBridge(cellOfKey(key)) && !(from || isCoffer || quarry || called || legend);

/**
 * Seconds after which monsters and resources come back, so that all players find some. Ruins hold gold: they come back
 * only at the hours of `FIELD_REFILLS`.
 */
const SECONDS_TO_COME_BACK = 600;

/**
 * Puts up missing sites: monsters and resources every ten minutes, ruins only at the hours of `FIELD_REFILLS`. Leaves
 * out cells where a march is or goes. Returns the keys of the changed cells.
 */
export function refillSites(server: GameServer, marchGoals: () => ReadonlySet<number>): number[] {
  const { now } = server;
  const { filled: lastTime } = server.world.look(SLICE, empty);
  const lastHourOfRuins = refillAt(now, 'last');
  const areRuinsDue = lastTime < lastHourOfRuins;
  const isRefillDue = areRuinsDue || now >= lastTime + SECONDS_TO_COME_BACK;
  if (!isRefillDue) return [];

  const sites = server.world.slice(SLICE, empty);
  const goals = marchGoals();
  const newSites: Record<string, Site> = {};
  for (const [key, place] of places()) {
    const isDue = areRuinsDue || place.kind !== SiteKind.RUIN;
    const isFree = !sites.all[key] && !goals.has(key);
    if (!isDue || !isFree) continue;
    const id = randomElement(place, seeded(seedOf(key, place, lastHourOfRuins)));
    const left = place.kind === SiteKind.RESOURCE ? contentsOf(id).amount : 0;
    newSites[key] = { id, left, health: FULL_HEALTH, opened: [] };
  }

  const clearedBridges = clearBridges(sites, goals);
  Object.assign(sites.all, newSites);
  sites.filled = now;
  return [...Object.keys(newSites).map(Number), ...clearedBridges];
}

/**
 * Seed for the random level and contents of a site that comes back. A monster always comes back with its old level.
 * Players beat weak monsters more often: with random levels, beginners would find fewer and fewer.
 */
const seedOf = (key: number, { kind }: Place, lastHourOfRuins: number): number =>
  kind === SiteKind.MONSTER ? key : key + lastHourOfRuins;

/** Removes sites on bridges, which worlds saved by earlier versions contain. Returns the keys of their cells. */
function clearBridges({ all }: Sites, marchGoals: ReadonlySet<number>): number[] {
  const keys = Object.keys(all)
    .map(Number)
    .filter((key) => isInTheWay(key, all[key]) && !marchGoals.has(key));
  for (const key of keys) delete all[key];
  return keys;
}

const STAMINA_PACK = '3:40022:1';
/** Items that speed up a march: twice or four times as fast. */
export const SPEED_UP = '3:40023:1';
const FAST_SPEED_UP = '3:40024:1';
/** Items that give a hero 100 or 500 experience. */
const SMALL_MANUAL = 20077;
const LARGE_MANUAL = 20078;
/** Item with which players pay for a plot (a map cell that a server can own). */
export const FLAG = '3:20175:1';

/** Monsters of this level and higher ones give large manuals instead of small ones. */
const LARGE_MANUALS_FROM = 8;

/** Reward for a beaten monster, besides the one in the table. */
function monsterDrop(level: number): string[] {
  const food = `${ITEM}:${FOOD}:${300 * level}`;
  const smallManuals = `${ITEM}:${SMALL_MANUAL}:${1 + Math.ceil(level / 3)}`;
  const largeManuals = `${ITEM}:${LARGE_MANUAL}:${Math.ceil(level / 5)}`;
  return [food, level < LARGE_MANUALS_FROM ? smallManuals : largeManuals, FLAG];
}

/** Ruins of this level and higher ones give the better item for faster marches. */
const FAST_SPEED_UP_FROM = 3;

/** Reward for a searched ruin. */
function ruinDrop(level: number): string[] {
  const gold = `${ITEM}:${GOLD}:${10 * level}`;
  const manuals = `${ITEM}:${LARGE_MANUAL}:${level}`;
  return [gold, manuals, FLAG, level < FAST_SPEED_UP_FROM ? SPEED_UP : FAST_SPEED_UP, STAMINA_PACK];
}

/** Rewards for beating, searching or gathering a site. */
export function dropOf(site: Site): string {
  if (site.quarry) return site.quarry.drop;
  if (site.legend) return setting(Setting.LEGEND_REWARDS);
  const { type, lv: level, data: dropInTable } = siteRow(site);
  if (type === SiteKind.MONSTER) return [dropInTable, ...monsterDrop(level)].join(',');
  return type === SiteKind.RUIN ? ruinDrop(level).join(',') : dropInTable;
}

/** Number of players who can search a ruin or open a coffer. */
export const openersOf = (site: Site): number => contentsOf(site.id).amount;

/** The record of a site for clients. Resources, ruins and monsters each add fields of their own. */
export function siteRecord(key: number | string, site: Site): WireElement {
  const { x, y } = cellOfKey(Number(key));
  const { type } = siteRow(site);
  const element = {
    resourceId: site.id,
    elementType: type,
    destinationCoordinateInfo: { X: x, Y: y },
    dropItem: dropOf(site),
  };
  const isGatheredOrChest = siteKindOf(site) === SiteKind.RESOURCE;
  if (isGatheredOrChest) return { ...element, remainderResource: Math.ceil(site.left) };
  if (type === SiteKind.RUIN) {
    const searchesLeft = openersOf(site) - site.opened.length;
    return { ...element, remainderResource: searchesLeft, receivePlayerUids: site.opened };
  }
  return { ...element, ...monsterRecord(site) };
}

/** Fields that only monsters and legendary heroes have. Players can have summoned or tracked down a monster. */
function monsterRecord(site: Site): WireElement {
  const { called: summoned, quarry: tracked, legend } = site;
  const { name, lv: level, leader } = siteRow(site);
  const monster = {
    name,
    npcLv: level,
    leader,
    power: monsterPower(level),
    wildMonsterHPRate: String(Math.ceil(site.health)),
    itemId: summoned?.item,
  };
  if (legend) {
    const { life: strengthToBeat, wave: godHeroId } = legend;
    return { ...monster, power: strengthToBeat, serverId: OWN_REALM, godHeroId };
  }
  return tracked ? { ...monster, ...quarryRecord(tracked) } : monster;
}

/** What the record of a monster contains in addition if a player has tracked it down. */
const quarryRecord = (quarry: Quarry): WireElement => ({
  elementType: quarry.slot === MASTER ? ElementType.HUNTED_BOSS : ElementType.HUNTED_MONSTER,
  name: quarry.name,
  npcLv: quarry.level,
  leader: quarry.leader,
  power: quarry.power,
  star: quarry.quality,
  playerUid: quarry.finder,
  factionUid: quarry.legion,
  difPlayerUids: quarry.helpers,
  factionHelpNum: quarry.helpers.length,
  wildMonsterRefreshTime: quarry.since,
  wildMonsterIndex: quarry.slot,
});

/** Record that makes clients remove the site from a cell. */
export const goneRecord = (key: number | string): WireElement => {
  const { x, y } = cellOfKey(Number(key));
  return { elementType: ElementType.REMOVED, destinationCoordinateInfo: { X: x, Y: y } };
};
