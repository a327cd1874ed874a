import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { cellKey, cellOfKey, cellOfText, neighbours } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { existingRow, setting } from '../core/tables';
import { FULL_HEALTH } from './March';
import { canStand } from './land';
import { holderOf } from './marches';
import { sendSite } from './marchUpdates';
import { addSite, removeSite, type Site, siteAt, sitesOf, contentsOf, isChest } from './sites';
import { type Treasure } from './treasure';

// The chests of treasures on the treasure map. They lie on random cells in an area around the place of the treasure,
// which is a text such as "120:85". `treasure` says when they appear and disappear.

export const KINGS_TREASURE = 1;
export const BEASTS_TREASURE = 2;

const TRIES_PER_CHEST = 200;

/** Puts up the chests of a treasure. `chest.from` is when players can begin to gather them. */
export function putUpChests(
  server: GameServer,
  { treasure, place }: Pick<Treasure, 'treasure' | 'place'>,
  chest: Pick<Site, 'from' | 'isOfBeast'>,
  random: () => number,
): void {
  // The table has "chest:count,…".
  const chests = splitList(existingRow('HLMAPKINGDOMTREASURE', treasure).range).map((part) =>
    part.split(':').map(Number),
  );
  for (const [id, count] of chests)
    for (let i = 0; i < count; i++) {
      const key = freeCellIn(server, place, random);
      if (key === undefined) continue;
      addSite(server, key, { id, left: contentsOf(id).amount, health: FULL_HEALTH, opened: [], ...chest });
      sendSite(server, key);
    }
}

/** Key of a random free cell in the area of a treasure, without a chest beside it. Undefined if none was found. */
function freeCellIn(server: GameServer, place: string, random: () => number): number | undefined {
  const [left, right, top, bottom] = areaOf(place);
  for (let tries = 0; tries < TRIES_PER_CHEST; tries++) {
    const cell = {
      x: left + Math.floor(random() * (right - left)),
      y: top + Math.floor(random() * (bottom - top)),
    };
    const isFree = canStand(cell) && !siteAt(server, cell) && !holderOf(server, cell);
    const isBesideChest = () => neighbours(cell.x, cell.y).some((next) => isChest(siteAt(server, next)));
    if (isFree && !isBesideChest()) return cellKey(cell.x, cell.y);
  }
  return undefined;
}

/** The chests of the king's or the beast's treasure that are still on the map, with the keys of their cells. */
export const chestsOf = (server: GameServer, kind = KINGS_TREASURE) =>
  Object.entries(sitesOf(server)).filter(
    ([, { from, isOfBeast }]) => from && !!isOfBeast === (kind === BEASTS_TREASURE),
  );

/**
 * Width and height of the area in which the chests lie, in cells. The setting's second frame is that of chosen places.
 */
export function treasureFrame(): [width: number, height: number] {
  const [, width, height] = setting(Setting.TREASURE_FRAMES).split(',')[1].split(':').map(Number);
  return [width, height];
}

/** The area around the place of a treasure, in cells. */
export function areaOf(place: string): [left: number, right: number, top: number, bottom: number] {
  const { x, y } = cellOfText(place);
  const [width, height] = treasureFrame();
  return [x - width / 2, x + width / 2, y - height / 2, y + height / 2];
}

export function removeChests(server: GameServer, kind: number): void {
  for (const [key] of chestsOf(server, kind)) {
    const isGathered = !!holderOf(server, cellOfKey(Number(key)));
    if (isGathered) continue;
    removeSite(server, Number(key));
    sendSite(server, Number(key));
  }
}
