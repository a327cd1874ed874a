import { Setting, type SettingId } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { cellKey, cellOfKey, cellOfText, type Point } from '../../src/fieldmap/grid';
import { monsterPower, MarchStatus, ElementType } from '../../src/fieldmap/rules';
import type { GameServer } from '../core/GameServer';
import { existingRow, row, type Row, setting, table } from '../core/tables';
import { canStand, KING_WAR } from './land';
import { type March, FULL_HEALTH } from './March';
import { marchesOn } from './marches';
import { sendToWatchers } from './fieldWatchers';
import { SPEED_UP } from './siteDrops';
import { goneRecord } from './siteRecords';
import { changeWar, mapIndex, phases, type Thing, type War, warOf } from './warState';
import { POINTS } from './warScores';

// What stands on the maps of the king war and gives points: monsters to beat, chests and the grail to take, and beacons
// to hold. Beacons, the grail and monsters are there from the start (`thingsAtStart`); a chest appears from time to
// time (`putUpNextChest`).

/** A monster of level n on a war map is as strong as one of 5n on the treasure map. */
const STRENGTH_OF_LEVEL = 5;
const FOOD_PER_LEVEL = 500;

const numbersOf = (id: SettingId) => setting(id).split(',').map(Number);

/** The table rows of all things of a type. */
const elements = (type: ElementType) =>
  [...table('HLMAPFACTIONKINGELEMENT').values()].filter((element) => element.type === type);

/** Number of things on a new map: all beacons, the grail, and monsters up to this number. */
const THINGS_AT_START = 24;
/** The land between the start areas, in which monsters appear. */
const MONSTER_LAND = { left: 6, top: 70, width: 52, height: 148 };

/** What stands on a new map of the king war: beacons and the grail on fixed cells, monsters on random ones. */
export function thingsAtStart(start: number, map: number): War['things'] {
  const { fightBegins } = phases({ start });
  const things: War['things'] = {};
  const putUp = ({ id, data: cell }: Row<'HLMAPFACTIONKINGELEMENT'>, from: number) => {
    const { x, y } = cellOfText(cell);
    things[cellKey(x, y)] = { id, from };
  };
  for (const beacon of elements(ElementType.WAR_BEACON)) putUp(beacon, fightBegins);
  // The grail appears some time after the fight has begun.
  for (const grail of elements(ElementType.WAR_GRAIL)) putUp(grail, fightBegins + numbersOf(Setting.WAR_GRAILS)[0]);

  const monsters = elements(ElementType.MONSTER);
  const random = seeded(start + map);
  const { left, top, width, height } = MONSTER_LAND;
  while (Object.keys(things).length < THINGS_AT_START) {
    const cell = { x: left + Math.floor(width * random()), y: top + Math.floor(height * random()) };
    const key = cellKey(cell.x, cell.y);
    const isFree = canStand(cell, KING_WAR) && !things[key];
    if (!isFree) continue;
    const { id } = monsters[Math.floor(monsters.length * random())];
    things[key] = { id, from: start };
  }
  return things;
}

/** Puts up the next chest of a map when its time has come. Called every second. */
export function putUpNextChest(server: GameServer, map: number): void {
  const war = warOf(server, map);
  const { chests: chestsSoFar = 0 } = war;
  // The setting has the second of the fight at which each chest appears, in the order of their table rows.
  const secondsOfFight = numbersOf(Setting.WAR_CHESTS)[chestsSoFar] ?? Infinity;
  if (server.now < phases(war).fightBegins + secondsOfFight) return;
  changeWar(server, map).chests = chestsSoFar + 1;
  const chest = elements(ElementType.WAR_CHEST)[chestsSoFar];
  if (chest) putUpThing(server, map, chest);
}

/** Returns the grail to its place, because its bearer has left the war. */
export function putUpGrail(server: GameServer, map: number): void {
  const [grail] = elements(ElementType.WAR_GRAIL);
  putUpThing(server, map, grail);
}

/** Puts a chest or the grail on its cell, and shows it to the players who have the map open. */
function putUpThing(server: GameServer, map: number, { id, data: cell }: Row<'HLMAPFACTIONKINGELEMENT'>): void {
  const { x, y } = cellOfText(cell);
  const key = cellKey(x, y);
  const thing = (changeWar(server, map).things[key] = { id, from: Math.floor(server.now) });
  sendToWatchers(server, [map], 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server, map),
    destinationInfo: [thingRecord(String(key), thing)],
  });
}

/** Removes the thing that a march has taken or beaten. `fightEnd`: when the fight for it is over, in server seconds. */
export function removeThing(server: GameServer, { map, target }: March, fightEnd = 0): void {
  const key = cellKey(target.x, target.y);
  delete changeWar(server, map).things[key];
  sendToWatchers(server, [map], 'ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq', {
    factionKingAreaIndex: mapIndex(server, map),
    destinationInfo: [{ ...goneRecord(key), battleTime: Math.round(fightEnd * 1000) }],
  });
}

// What marches find

/** The monster, chest, grail or beacon on a cell. Undefined if there is none, or if it has not appeared yet. */
export function thingAt(server: GameServer, { x, y }: Point, map: number) {
  const thing = warOf(server, map).things[cellKey(x, y)];
  const hasAppeared = thing && thing.from <= server.now;
  const element = hasAppeared ? row('HLMAPFACTIONKINGELEMENT', thing.id) : undefined;
  return element && { ...element, from: thing.from };
}

/**
 * What a march can take on a cell: a chest or the grail only once, from a beacon the points for all seconds until the
 * fighting ends.
 */
export function amountToTake(server: GameServer, { x, y }: Point, map: number): number {
  const thing = warOf(server, map).things[cellKey(x, y)];
  const isBeacon = thing && existingRow('HLMAPFACTIONKINGELEMENT', thing.id).type === ElementType.WAR_BEACON;
  if (!isBeacon) return 1;
  const holder = Object.values(marchesOn(server, map)).find(
    ({ status, target }) => status === MarchStatus.COLLECTS && target.x === x && target.y === y,
  );
  const { from: appearsAt } = thing;
  // A free beacon could be occupied now, or as soon as it appears.
  const countsFrom = holder ? holder.since : Math.max(server.now, appearsAt);
  // The fighting ends at the same time on all maps.
  const seconds = phases(warOf(server)).fightEnds - countsFrom;
  return Math.max(0, Math.floor(POINTS.beacon * seconds));
}

/** Power of a monster on a war map. */
export const warMonsterPower = (level: number): number => monsterPower(STRENGTH_OF_LEVEL * level);

/** Reward for taking or beating a thing, besides its points. Clients show it before, too (`dropItem`). */
export function spoilsOf({ type, lv }: { type: number; lv: number }): string {
  if (type === ElementType.MONSTER) return `3:10003:${FOOD_PER_LEVEL * lv}`;
  return type === ElementType.WAR_CHEST ? SPEED_UP : '';
}

/** The record of a monster, a chest, the grail or a beacon for clients. */
export const thingRecord = (key: string, { id, from }: Thing) => {
  const { x, y } = cellOfKey(Number(key));
  const { type, name, lv: level, leader } = existingRow('HLMAPFACTIONKINGELEMENT', id);
  const thing = {
    resourceId: id,
    elementType: type,
    destinationCoordinateInfo: { X: x, Y: y },
    dropItem: spoilsOf({ type, lv: level }),
  };
  return type === ElementType.MONSTER
    ? { ...thing, name, npcLv: level, leader, power: warMonsterPower(level), wildMonsterHPRate: String(FULL_HEALTH) }
    : // `remainderResource`: nobody has taken it yet.
      { ...thing, wildMonsterRefreshTime: from, remainderResource: 1 };
};

/** The table row of the thing on a cell of a king war map. Unlike `thingAt`, also before the thing appears. */
export const thingAtAnyTime = (server: GameServer, { x, y }: Point, map: number) =>
  row('HLMAPFACTIONKINGELEMENT', warOf(server, map).things[cellKey(x, y)]?.id ?? 0);
