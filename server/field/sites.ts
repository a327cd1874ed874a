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
import { monsterPower, MONSTER_ID_BASE } from '../../src/fieldmap/rules';
import { zoneValue } from '../../src/fieldmap/plotRows';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { saveByEntry } from '../core/entryRows';
import type { GameServer } from '../core/GameServer';
import { row, type Row, setting, table } from '../core/tables';
import { canStand, isBridge } from './land';
import { type Quarry } from './quarries';
import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { OWN_REALM } from './realms';

/** A target of marches on the treasure map: a resource, a monster or a ruin. */
export interface Site {
  /** Row in `HLMAPELEMENT`. */
  id: number;
  /** Amount of the resource that is left. */
  left: number;
  /** Health of a monster, from 0 to 10000. */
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

export enum Kind {
  RESOURCE = 1,
  MONSTER = 2,
  RUIN = 10,
}

export type WireElement = Init<Messages['ProtoQinHuangTreasure.DestinationInfo']>;

const FULL_HEALTH = 10000;
/** Size in cells of the blocks into which the map is divided, so that sites are spread evenly. */
const BLOCK = { columns: 16, rows: 32 };
/** Number of cells that are tried for sites in each block. Cells on which no site can stand remain empty. */
const SITES_OF_BLOCK = { resources: 14, monsters: 9, ruins: 2 };
const RESOURCES = [1100, 1200, 1300, 1400, 1500];
const RUINS = 3100;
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
export const siteKindOf = (site: Site): Kind =>
  site.quarry || site.legend ? Kind.MONSTER : site.from ? Kind.RESOURCE : siteRow(site).type;
/** Whether teams go to this site at their usual speed. To all other sites they go at their hunting speed. */
export const isGathered = (site: Site): boolean => siteRow(site).type === Kind.RESOURCE && !site.quarry;
/** Strength that beats a monster. */
export const strengthOfSite = (site: Site): number => site.quarry?.power ?? monsterPower(siteRow(site).lv);

const homes = () => [...table('HLMAPAREA').values()].map(({ place }) => cellOfText(place));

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
  kind: Kind;
  zone: number;
  /** The cell is near a start area, so its sites have the lowest levels. */
  isEasy: boolean;
}

function newSite({ kind, zone, isEasy }: Place, random: () => number): Site {
  const level = (steps: number) => (isEasy ? 1 : steps * (zone - 1) + 1) + Math.floor(steps * random());
  const id =
    kind === Kind.RESOURCE
      ? RESOURCES[Math.floor(random() * RESOURCES.length)] + level(LEVELS_PER_ZONE.resource)
      : kind === Kind.MONSTER
        ? MONSTER_ID_BASE + level(LEVELS_PER_ZONE.monster)
        : RUINS + level(LEVELS_PER_ZONE.ruin);
  const left = kind === Kind.RESOURCE ? Number(row('HLMAPELEMENT', id)!.data.split(':')[2]) : 0;
  return { id, left, health: FULL_HEALTH, opened: [] };
}

let knownPlaces: ReadonlyMap<number, Place> | undefined;
/**
 * The places on which sites come back again and again, by cell key. Resources change their kind and level each time.
 */
const places = (): ReadonlyMap<number, Place> =>
  (knownPlaces ??= new Map(findPlaces().map((place) => [cellKey(place.cell.x, place.cell.y), place])));

/** Whether sites come back again and again on this cell, even if none is there at the moment. */
export const isPlace = ({ x, y }: Point): boolean => places().has(cellKey(x, y));

function findPlaces(): Place[] {
  const startAreas = homes();
  const taken = new Set(
    startAreas
      .flatMap((home) => areaCells(home).flatMap((cell) => [cell, ...neighbours(cell.x, cell.y)]))
      .map(({ x, y }) => cellKey(x, y)),
  );
  const found: Place[] = [];
  for (let left = 0; left < TREASURE_MAP.columns; left += BLOCK.columns) {
    for (let top = 0; top < TREASURE_MAP.rows; top += BLOCK.rows) {
      const random = seeded(cellKey(left, top) + 1);
      const kinds = [
        ...Array<Kind>(SITES_OF_BLOCK.resources).fill(Kind.RESOURCE),
        ...Array<Kind>(SITES_OF_BLOCK.monsters).fill(Kind.MONSTER),
        ...Array<Kind>(SITES_OF_BLOCK.ruins).fill(Kind.RUIN),
      ];
      for (const kind of kinds) {
        const cell = {
          x: left + Math.floor(random() * BLOCK.columns),
          y: top + Math.floor(random() * BLOCK.rows),
        };
        const around = [cell, ...neighbours(cell.x, cell.y)].map(({ x, y }) => cellKey(x, y));
        if (!canStand(cell) || isBridge(cell) || around.some((key) => taken.has(key))) continue;
        taken.add(around[0]);
        const isEasy = startAreas.some((home) => isNear(cell, home));
        found.push({ cell, kind, zone: zoneOf(cell.x, cell.y), isEasy });
      }
    }
  }
  return found;
}

/** The last or next hour at which all sites come back, in server seconds. */
function refillAt(now: number, which: 'last' | 'next'): number {
  const hours = setting(Setting.FIELD_REFILLS).split(',').map(Number);
  const today = midnight(now);
  const hour = Math.floor((now - today) / HOUR);
  const [first, step] = which === 'last' ? [hour, -1] : [hour + 1, 1];
  for (let i = 0; i < 24; i++)
    if (hours.includes((first + i * step + 24) % 24)) return today + (first + i * step) * HOUR;
  return 0;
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
 * Puts up missing sites and removes those on bridges, except where a march is or goes. Returns the keys of the changed
 * cells.
 */
export function refillSites(server: GameServer, goals: () => ReadonlySet<number>): number[] {
  const { now } = server;
  const due = refillAt(now, 'last');
  const { filled } = server.world.look(SLICE, empty);
  const isDue = filled < due;
  if (!isDue && now < filled + SECONDS_TO_COME_BACK) return [];
  const sites = server.world.slice(SLICE, empty);
  const goes = goals();
  const fresh: Record<string, Site> = {};
  for (const [key, place] of places()) {
    const { kind } = place;
    if ((kind === Kind.RUIN && !isDue) || sites.all[key] || goes.has(key)) continue;
    // A monster comes back with its old level. Players beat weak monsters more often: with random levels, beginners
    // would find fewer and fewer.
    fresh[key] = newSite(place, seeded(kind === Kind.MONSTER ? key : key + due));
  }
  const cleared = Object.keys(sites.all)
    .map(Number)
    .filter((key) => isInTheWay(key, sites.all[key]) && !goes.has(key));
  for (const key of cleared) delete sites.all[key];
  Object.assign(sites.all, fresh);
  sites.filled = now;
  return [...Object.keys(fresh).map(Number), ...cleared];
}

const STAMINA_ITEM = '3:40022:1';
/** Item with which players pay for a plot. */
export const FLAG = '3:20175:1';

/** Rewards for beating, searching or gathering a site. */
export function dropOf(site: Site): string {
  if (site.quarry) return site.quarry.drop;
  if (site.legend) return setting(Setting.LEGEND_REWARDS);
  const { type, lv, data } = siteRow(site);
  if (type === Kind.MONSTER)
    return [
      data,
      `3:10003:${300 * lv}`,
      lv < 8 ? `3:20077:${1 + Math.ceil(lv / 3)}` : `3:20078:${Math.ceil(lv / 5)}`,
      FLAG,
    ].join(',');
  if (type === Kind.RUIN)
    return [`3:10001:${10 * lv}`, `3:20078:${lv}`, FLAG, lv > 2 ? '3:40024:1' : '3:40023:1', STAMINA_ITEM].join(',');
  return data;
}

/** Number of players who can search a ruin or open a coffer. */
export const openersOf = (site: Site): number => Number(siteRow(site).data.split(':')[2]);

/** The record of a site for clients. */
export function siteRecord(key: number | string, site: Site): WireElement {
  const { x, y } = cellOfKey(Number(key));
  const { type, name, lv, leader } = siteRow(site);
  const cell = {
    resourceId: site.id,
    elementType: type,
    destinationCoordinateInfo: { X: x, Y: y },
    dropItem: dropOf(site),
  };
  if (siteKindOf(site) === Kind.RESOURCE) return { ...cell, remainderResource: Math.ceil(site.left) };
  if (type === Kind.RUIN)
    return { ...cell, remainderResource: openersOf(site) - site.opened.length, receivePlayerUids: site.opened };
  const monster = {
    ...cell,
    name,
    npcLv: lv,
    leader,
    power: monsterPower(lv),
    wildMonsterHPRate: String(Math.ceil(site.health)),
    itemId: site.called?.item,
  };
  if (site.legend) return { ...monster, power: site.legend.life, serverId: OWN_REALM, godHeroId: site.legend.wave };
  return site.quarry ? { ...monster, ...quarryRecord(site.quarry) } : monster;
}

/** Values of `elementType` in messages for monsters that players have tracked down. */
const TRACKED_ELEMENT = 4;
const TRACKED_MASTER_ELEMENT = 5;

const quarryRecord = (quarry: Quarry): WireElement => ({
  elementType: quarry.slot === MASTER ? TRACKED_MASTER_ELEMENT : TRACKED_ELEMENT,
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

export const goneRecord = (key: number | string): WireElement => {
  const { x, y } = cellOfKey(Number(key));
  return { elementType: -1, destinationCoordinateInfo: { X: x, Y: y } };
};
