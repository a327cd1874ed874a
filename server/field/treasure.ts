import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { cellKey, cellOfKey, cellOfText, neighbours, type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import { ofWeek, seasonNumber, weekStart } from '../core/weekly';
import { courtOf, KING } from '../court/court';
import type { GameServer } from '../core/GameServer';
import { profileOf } from '../player/profile';
import { numberSetting, row, setting, type Row, table } from '../core/tables';
import { canStand } from './land';
import { holderOf, sendSite } from './marches';
import { addSite, removeSite, type Site, siteAt, sitesOf } from './sites';

// Once a week the king opens a treasure: its chests lie on the treasure map, where all players can gather them. The
// beast on this map leaves another treasure when it is beaten.

export const KINGS_TREASURE = 1;
export const BEASTS_TREASURE = 2;
const OWN_SERVER = 1;
const FIND_TEXT = 802086;
const KEPT_CHAPTERS = 10;
const MOST_FINDS = 50;
const TRIES_PER_CHEST = 200;

interface Chapter {
  season: number;
  king: string;
  treasure: number;
  /** When the treasure was opened, in server seconds; 0 if the king did not open it. */
  opened: number;
  finds: { text: number; values: string; time: number }[];
}

interface Treasure extends Omit<Chapter, 'season' | 'king'> {
  /** Cell of the treasure, as "x:y"; empty until it is chosen. */
  place: string;
  searches: number;
  moves: number;
  /**
   * When the treasure opens at the latest, in server seconds. Set only by a command of developers; otherwise the usual
   * time applies.
   */
  limit?: number;
}

const newTreasure = (): Treasure => ({ treasure: 0, opened: 0, finds: [], place: '', searches: 0, moves: 0 });

export const treasureLogOf = (server: GameServer) =>
  server.world.slice('treasureLog', () => ({ all: [] as Chapter[] })).all;

export const kingsName = (server: GameServer): string => {
  const king = server.playerByUid(courtOf(server).posts[KING]?.uid ?? 0);
  return king ? profileOf(king).name : '';
};

export const treasureOf = ofWeek('kingsTreasure', newTreasure, (server, { treasure, opened, finds }) => {
  const all = treasureLogOf(server);
  all.push({ season: seasonNumber(server), king: kingsName(server), treasure, opened, finds });
  all.splice(0, all.length - KEPT_CHAPTERS);
});

/** When the treasure opens at the latest. All of it must be gathered before the next week. */
export const latestOpening = (server: GameServer): number =>
  treasureOf(server).limit ||
  weekStart(server.now) + WEEK - numberSetting(Setting.TREASURE_NOTICE) - numberSetting(Setting.TREASURE_LASTS);
const gatheringFrom = (treasure: Treasure): number => treasure.opened + numberSetting(Setting.TREASURE_NOTICE);
const gatheringEnds = (treasure: Treasure): number => gatheringFrom(treasure) + numberSetting(Setting.TREASURE_LASTS);

export const treasureRows = (): Row<'HLMAPKINGDOMTREASURE'>[] =>
  [...table('HLMAPKINGDOMTREASURE').values()].filter(({ type }) => type === KINGS_TREASURE).sort((a, b) => a.lv - b.lv);

export const treasurePlaces = (): string[] => treasureRows()[0].area.split(',');

/** Width and height of the area in which the chests lie, in cells. */
function treasureFrame(): [width: number, height: number] {
  const [, width, height] = setting(Setting.TREASURE_FRAMES).split(',')[1].split(':').map(Number);
  return [width, height];
}

/** The area around the place of a treasure, in cells. */
function areaOf(place: string): [left: number, right: number, top: number, bottom: number] {
  const { x, y } = cellOfText(place);
  const [width, height] = treasureFrame();
  return [x - width / 2, x + width / 2, y - height / 2, y + height / 2];
}

export function openTreasure(server: GameServer, at = server.now): void {
  const treasure = treasureOf(server);
  treasure.opened = Math.floor(at);
  const random = seeded(treasure.opened);
  treasure.place ||= treasurePlaces()[Math.floor(random() * treasurePlaces().length)];
  treasure.treasure ||= treasureRows()[0].id;
  putUpChests(server, treasure, { from: gatheringFrom(treasure) }, random);
}

/** Puts up the chests of a treasure. `chest.from` is when players can begin to gather them. */
function putUpChests(
  server: GameServer,
  { treasure, place }: Pick<Treasure, 'treasure' | 'place'>,
  chest: Pick<Site, 'from' | 'isOfBeast'>,
  random: () => number,
): void {
  const [left, right, top, bottom] = areaOf(place);
  const someCell = (): Point => ({
    x: left + Math.floor(random() * (right - left)),
    y: top + Math.floor(random() * (bottom - top)),
  });
  const isFree = (cell: Point) => canStand(cell) && !siteAt(server, cell) && !holderOf(server, cell);
  for (const [id, count] of row('HLMAPKINGDOMTREASURE', treasure)!
    .range.split(',')
    .map((part) => part.split(':').map(Number)))
    for (let i = 0; i < count; i++)
      for (let tries = 0; tries < TRIES_PER_CHEST; tries++) {
        const cell = someCell();
        if (!isFree(cell) || neighbours(cell.x, cell.y).some((next) => siteAt(server, next)?.from)) continue;
        const key = cellKey(cell.x, cell.y);
        addSite(server, key, {
          id,
          left: Number(row('HLMAPELEMENT', id)!.data.split(':')[2]),
          health: 10_000,
          opened: [],
          ...chest,
        });
        sendSite(server, key);
        break;
      }
}

export const chestsOf = (server: GameServer, kind = KINGS_TREASURE) =>
  Object.entries(sitesOf(server)).filter(
    ([, { from, isOfBeast }]) => from && !!isOfBeast === (kind === BEASTS_TREASURE),
  );

/** Removes treasures whose time is over, except chests that a march is still gathering. */
export function clearTreasures(server: GameServer): void {
  const { now } = server;
  const king = treasureOf(server);
  if (!king.opened || now >= gatheringEnds(king)) removeChests(server, KINGS_TREASURE);
  if (now >= hoardOf(server).opened + hoardLasts()) removeChests(server, BEASTS_TREASURE);
}

function removeChests(server: GameServer, kind: number): void {
  for (const [key] of chestsOf(server, kind)) {
    const cell = cellOfKey(Number(key));
    if (holderOf(server, cell)) continue;
    removeSite(server, Number(key));
    sendSite(server, Number(key));
  }
}

// The treasure of the beast

/** The state while there is no treasure. Clients show a treasure with `opened` but without `place` as over. */
const noHoard = () => ({ treasure: 0, opened: 1, place: '' });
const hoardOf = (server: GameServer) => server.world.look('beastsTreasure', noHoard);
const hoardLasts = () => numberSetting(Setting.BOSS_TREASURE_NOTICE) + numberSetting(Setting.BOSS_TREASURE_LASTS);

/** Puts up the beast's treasure around the cell on which the beast was beaten. */
export function leaveHoard(server: GameServer, treasure: number, fell: Point): void {
  const [width, height] = treasureFrame();
  const within = (at: number, room: number, size: number) => Math.min(Math.max(at, room / 2), size - room / 2);
  const place = `${within(fell.x, width, TREASURE_MAP.columns)}:${within(fell.y, height, TREASURE_MAP.rows)}`;
  const hoard = Object.assign(server.world.slice('beastsTreasure', noHoard), {
    treasure,
    place,
    opened: Math.floor(server.now),
  });
  const from = hoard.opened + numberSetting(Setting.BOSS_TREASURE_NOTICE);
  putUpChests(server, hoard, { from, isOfBeast: true }, seeded(hoard.opened));
  sendTreasures(server);
}

// Records of the treasures for clients, and the list of finds

const treasureRecord = ({ treasure, opened, place }: Pick<Treasure, 'treasure' | 'opened' | 'place'>, limit = 0) => ({
  treasureId: treasure,
  treasureAreaPointStr: place,
  treasureAreaStr: place ? areaOf(place).join(',') : '',
  treasureOpenTime: Math.floor(opened * 1000),
  treasureLimitTime: Math.floor(limit * 1000),
});

export const kingsRecord = (server: GameServer) => treasureRecord(treasureOf(server), latestOpening(server));

export const treasureInfo = (server: GameServer) => ({
  treasureInfo: [
    { treasureType: KINGS_TREASURE, serverId: OWN_SERVER, ...kingsRecord(server) },
    { treasureType: BEASTS_TREASURE, serverId: OWN_SERVER, ...treasureRecord(hoardOf(server)) },
  ],
});

export const sendTreasures = (server: GameServer): void =>
  server.pushToAll(
    'ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq',
    treasureInfo(server),
  );

export function logFind(server: GameServer, name: string, reward: string): void {
  const { finds } = treasureOf(server);
  finds.push({ text: FIND_TEXT, values: `${name.replaceAll(',', ' ')},${reward}`, time: server.now });
  finds.splice(0, finds.length - MOST_FINDS);
}
