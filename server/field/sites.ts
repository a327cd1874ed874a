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

/** Something on the treasure map that teams go to. */
export interface Site {
  /** Its row among the elements. */
  id: number;
  /** What is left of a resource. */
  left: number;
  /** Health of a monster, per 10000. */
  health: number;
  /** Who has searched a ruin. */
  opened: number[];
  /** A chest of a treasure: from when on it can be gathered, in server seconds. */
  from?: number;
  /** The beast has left it, not the king. */
  isOfBeast?: true;
  /** A box of the day, which stays until midnight. */
  isCoffer?: true;
  quarry?: Quarry;
  /** A monster that a player has called with an item. */
  called?: { by: number; item: number; at?: number };
  /** A hero of legend, whose strength all wear down. */
  legend?: { type: number; life: number; wave: number };
}

export enum Kind {
  RESOURCE = 1,
  MONSTER = 2,
  RUIN = 10,
}

export type WireElement = Init<Messages['ProtoQinHuangTreasure.DestinationInfo']>;

const WHOLE = 10000;
/** The land is furnished in blocks. */
const BLOCK = { columns: 16, rows: 32 };
const IN_BLOCK = { resources: 14, monsters: 9, ruins: 2 };
const RESOURCES = [1100, 1200, 1300, 1400, 1500];
const RUINS = 3100;
/** Zones from the edge to the middle of the land, by what a plot is worth there. */
const WORTH_OF_ZONE = 10;
const LEVELS = { resource: 2, monster: 4, ruin: 1 };
/** Cells around a start area on which beginners find their strength. */
const NEAR_HOME = { columns: 9, rows: 36 };

interface Sites {
  /** When the land was last furnished. */
  filled: number;
  all: Record<string, Site>;
}

const SLICE = 'fieldSites';
saveByEntry(SLICE, 'all');
const empty = (): Sites => ({ filled: -1, all: {} });

export const sitesOf = (server: GameServer): Readonly<Record<string, Site>> => server.world.bare(SLICE, empty).all;
/** To change the one with this key. */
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
/** Others go there as hunters do. */
export const isGathered = (site: Site): boolean => siteRow(site).type === Kind.RESOURCE && !site.quarry;
/** What it takes to beat a monster. */
export const strengthOfSite = (site: Site): number => site.quarry?.power ?? monsterPower(siteRow(site).lv);

const homes = () => [...table('HLMAPAREA').values()].map(({ place }) => cellOfText(place));

export const worthOfPlot = (x: number, y: number): number =>
  zoneValue(
    x,
    y,
    [...table('HLMAPRESAREA').values()].sort((a, b) => b.id - a.id),
  );

/** Levels rise towards the middle of the land, and away from the start areas. */
const zoneOf = (x: number, y: number): number => Math.max(1, worthOfPlot(x, y) / WORTH_OF_ZONE);

const isNear = ({ x, y }: Point, home: Point): boolean =>
  Math.abs(x - home.x) <= NEAR_HOME.columns && Math.abs(y - home.y) <= NEAR_HOME.rows;

function newSite(kind: Kind, cell: Point, random: () => number): Site {
  const zone = zoneOf(cell.x, cell.y);
  const isEasy = homes().some((home) => isNear(cell, home));
  const level = (steps: number) => (isEasy ? 1 : steps * (zone - 1) + 1) + Math.floor(steps * random());
  const id =
    kind === Kind.RESOURCE
      ? RESOURCES[Math.floor(random() * RESOURCES.length)] + level(LEVELS.resource)
      : kind === Kind.MONSTER
        ? MONSTER_ID_BASE + level(LEVELS.monster)
        : RUINS + level(LEVELS.ruin);
  const left = kind === Kind.RESOURCE ? Number(row('HLMAPELEMENT', id)!.data.split(':')[2]) : 0;
  return { id, left, health: WHOLE, opened: [] };
}

type Place = { cell: Point; kind: Kind };

let known: ReadonlyMap<number, Place> | undefined;
/** Where things stand is the same for ever; what they are changes whenever the land is furnished anew. */
const places = (): ReadonlyMap<number, Place> =>
  (known ??= new Map(findPlaces().map((place) => [cellKey(place.cell.x, place.cell.y), place])));

/** Something comes back there, whoever takes it away. */
export const isPlace = ({ x, y }: Point): boolean => places().has(cellKey(x, y));

function findPlaces(): Place[] {
  const taken = new Set(
    homes()
      .flatMap((home) => areaCells(home).flatMap((cell) => [cell, ...neighbours(cell.x, cell.y)]))
      .map(({ x, y }) => cellKey(x, y)),
  );
  const found: Place[] = [];
  for (let left = 0; left < TREASURE_MAP.columns; left += BLOCK.columns) {
    for (let top = 0; top < TREASURE_MAP.rows; top += BLOCK.rows) {
      const random = seeded(cellKey(left, top) + 1);
      const kinds = [
        ...Array<Kind>(IN_BLOCK.resources).fill(Kind.RESOURCE),
        ...Array<Kind>(IN_BLOCK.monsters).fill(Kind.MONSTER),
        ...Array<Kind>(IN_BLOCK.ruins).fill(Kind.RUIN),
      ];
      for (const kind of kinds) {
        const cell = {
          x: left + Math.floor(random() * BLOCK.columns),
          y: top + Math.floor(random() * BLOCK.rows),
        };
        const around = [cell, ...neighbours(cell.x, cell.y)].map(({ x, y }) => cellKey(x, y));
        if (!canStand(cell) || isBridge(cell) || around.some((key) => taken.has(key))) continue;
        taken.add(around[0]);
        found.push({ cell, kind });
      }
    }
  }
  return found;
}

/** The last hour at which the land was due to be furnished, or the next one. */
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

/** In older worlds some stand on bridges. */
const isInTheWay = (key: number, { from, isCoffer, quarry, called, legend }: Site): boolean =>
  isBridge(cellOfKey(key)) && !(from || isCoffer || quarry || called || legend);

/** Monsters and farms come back sooner, so that all find some. Only ruins, which hold gold, wait for their hour. */
const COMES_BACK = 600;

/** Puts up what is missing, and clears the bridges, except where somebody is or goes; tells where. */
export function refillSites(server: GameServer, goals: () => ReadonlySet<number>): number[] {
  const { now } = server;
  const due = refillAt(now, 'last');
  const { filled } = server.world.look(SLICE, empty);
  const isDue = filled < due;
  if (!isDue && now < filled + COMES_BACK) return [];
  const sites = server.world.slice(SLICE, empty);
  const goes = goals();
  const fresh: Record<string, Site> = {};
  for (const [key, { cell, kind }] of places()) {
    if ((kind === Kind.RUIN && !isDue) || sites.all[key] || goes.has(key)) continue;
    // Monsters are as strong as before: else the weakest, which beginners hunt, would become fewer and fewer.
    fresh[key] = newSite(kind, cell, seeded(kind === Kind.MONSTER ? key : key + due));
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
/** Marks a plot. */
export const FLAG = '3:20175:1';

/** What a victory or a search brings, before luck adds to it. */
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

export const openersOf = (site: Site): number => Number(siteRow(site).data.split(':')[2]);

/** What clients are told of a site. */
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

const HUNTED = 4;
const HUNTED_MASTER = 5;

const quarryRecord = (quarry: Quarry): WireElement => ({
  elementType: quarry.slot === MASTER ? HUNTED_MASTER : HUNTED,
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
