import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { cellKey, cellOfKey, cellOfText } from '../../src/fieldmap/grid';
import { canStand, TREASURE } from './land';
import { cellOf, wireCell } from './marchRecord';
import { watchedMap } from './fieldWatchers';
import { siteAt, type Site, siteKindOf, siteRow } from './sites';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import { thingAtAnyTime } from './warThings';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { ElementType } from '../../src/fieldmap/rules';
import { isOpen } from '../player/functions';
import { onInvitation } from '../social/chatRequests';
import { mapIndex } from './warState';

// Places that players have marked on the field maps.

/** A place that the player has marked on a field map. */
interface Bookmark {
  /** Row in `HLMAPELEMENT` of the site on the cell; 0 for none, and on a king war map. */
  site: number;
  time: number;
  /** Name and picture of the bookmarked thing; only for bookmarks on a king war map. */
  name?: string;
  leader?: number;
}

const bookmarksOf = (player: Player) => player.slice('fieldBookmarks', () => ({}) as Record<string, Bookmark>);

const bookmarkList = (player: Player) => ({
  collectionInfo: Object.entries(bookmarksOf(player))
    .sort(([, a], [, b]) => b.time - a.time)
    .map(([key, { site, time, ...thing }]) => {
      const { name, leader } = row('HLMAPELEMENT', site) ?? thing;
      return {
        resourceId: site,
        destinationCoordinateInfo: wireCell(cellOfKey(Number(key))),
        collectionTime: Math.round(time * 1000),
        name,
        leader,
      };
    }),
});

on('ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq', (_request, { player }) => bookmarkList(player));

/** Adds a bookmark for a cell of the map that the player has open. */
on('ProtoQinHuangTreasure_TreasureCollectionReq', ({ coordinateInfo }, { server, player, now }) => {
  const cell = cellOf(coordinateInfo);
  const bookmarks = bookmarksOf(player);
  need(Object.keys(bookmarks).length < numberSetting(Setting.MOST_COLLECTIONS), Text.BOOKMARKS_FULL);
  const map = watchedMap(player);
  need(canStand(cell, map), Text.NO_TARGET);
  const isWarMap = map !== TREASURE;
  const thing = isWarMap ? thingAtAnyTime(server, cell, map) : undefined;
  const site = isWarMap ? 0 : (siteAt(server, cell)?.id ?? 0);
  bookmarks[cellKey(cell.x, cell.y)] = { site, time: now, name: thing?.name, leader: thing?.leader };
  return bookmarkList(player);
});

on('ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq', ({ coordinateInfo }, { player }) => {
  const { x, y } = cellOf(coordinateInfo);
  delete bookmarksOf(player)[cellKey(x, y)];
  return bookmarkList(player);
});

// Chat messages that link to a place. The client sends it as "x,y", on a map of the king war as "x,y,map"

/** Rows of `CHAT_LINK`: a link to any place, and one that calls others to hunt a monster. */
const PLACE_LINE = 2;
const HUNT_LINE = 11;

/** Returns the text of a chat message with a link to a place, such as "[12,34] Farm Lv.3". */
for (const line of [PLACE_LINE, HUNT_LINE])
  onInvitation(line, ({ server, player }, value) => {
    const cell = cellOfText(value, ',');
    const place = `${cell.x},${cell.y}`;
    need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
    const map = watchedMap(player);
    const isOnWarMap = map !== TREASURE && value === `${place},${mapIndex(server, map)}`;
    if (isOnWarMap) {
      need(canStand(cell, map), Text.NO_TARGET);
      return [`[${place}] ${thingAtAnyTime(server, cell, map)?.name ?? ''}`.trim()];
    }
    need(value === place && canStand(cell), Text.NO_TARGET);
    const site = siteAt(server, cell);
    const isMonster = !!site && siteKindOf(site) === ElementType.MONSTER;
    need(line === PLACE_LINE || isMonster, Text.NO_TARGET);
    return [site ? `[${value}] ${siteName(site)}` : `[${value}]`];
  });

function siteName(site: Site): string {
  const { name, lv } = siteRow(site);
  return site.quarry ? `${site.quarry.name} Lv.${site.quarry.level}` : `${name} Lv.${lv}`;
}
