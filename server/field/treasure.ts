import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { KING } from '../../src/court/powerRules';
import { clamp } from '../../src/engine/clamp';
import { cellKey, cellOfKey, cellOfText, neighbours, type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import { ofWeek, seasonNumber, weekStart } from '../core/weekly';
import { courtOf } from '../court/court';
import type { GameServer } from '../core/GameServer';
import { profileOf } from '../player/profile';
import { numberSetting, row, setting, type Row, table } from '../core/tables';
import { FULL_HEALTH } from './March';
import { canStand } from './land';
import { holderOf, sendSite } from './marches';
import { addSite, removeSite, type Site, siteAt, sitesOf, contentsOf, isChest } from './sites';

// Once a week the king opens a treasure: its chests lie on the treasure map, where all players can gather them. The
// beast on this map leaves another treasure when it is beaten.

export const KINGS_TREASURE = 1;
export const BEASTS_TREASURE = 2;
const OWN_SERVER = 1;
const FIND_TEXT = 802086;
const KEPT_CHAPTERS = 10;
const MOST_FINDS = 50;
const TRIES_PER_CHEST = 200;

/** The king's treasure of a past week, for the list that players can read. */
interface Chapter {
  /** Number of the week. */
  season: number;
  king: string;
  /** Row in `HLMAPKINGDOMTREASURE`; 0 if none was chosen. */
  treasure: number;
  /** When the treasure was opened, in server seconds; 0 if the king did not open it. */
  opened: number;
  finds: { text: number; values: string; time: number }[];
}

/** The king's treasure of the current week. */
interface Treasure extends Omit<Chapter, 'season' | 'king'> {
  /** Cell of the treasure, as "x:y"; empty until it is chosen. */
  place: string;
  /** How often the king has searched for a better treasure and for another place. */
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

/** The king's treasure of this week. When the week ends, the list of past treasures keeps it. */
export const treasureOf = ofWeek('kingsTreasure', newTreasure, (server, { treasure, opened, finds }) => {
  const chapters = treasureLogOf(server);
  chapters.push({ season: seasonNumber(server), king: kingsName(server), treasure, opened, finds });
  chapters.splice(0, chapters.length - KEPT_CHAPTERS);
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

/** Width and height of the area in which the chests lie, in cells. The setting's second frame is that of chosen places. */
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

/** Opens the king's treasure. If he has chosen no treasure or place, it is the smallest one at a random place. */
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
  // The table has "chest:count,…".
  const chests = splitList(row('HLMAPKINGDOMTREASURE', treasure)!.range).map((part) => part.split(':').map(Number));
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

/** Removes treasures whose time is over, except chests that a march is still gathering. */
export function clearTreasures(server: GameServer): void {
  const { now } = server;
  const kingsTreasure = treasureOf(server);
  if (!kingsTreasure.opened || now >= gatheringEnds(kingsTreasure)) removeChests(server, KINGS_TREASURE);
  if (now >= beastsTreasureOf(server).opened + secondsOfBeastsTreasure()) removeChests(server, BEASTS_TREASURE);
}

function removeChests(server: GameServer, kind: number): void {
  for (const [key] of chestsOf(server, kind)) {
    const isGathered = !!holderOf(server, cellOfKey(Number(key)));
    if (isGathered) continue;
    removeSite(server, Number(key));
    sendSite(server, Number(key));
  }
}

// The treasure of the beast

/** The state while there is no treasure. Clients show a treasure with `opened` but without `place` as over. */
const noBeastsTreasure = () => ({ treasure: 0, opened: 1, place: '' });
const beastsTreasureOf = (server: GameServer) => server.world.look('beastsTreasure', noBeastsTreasure);
const secondsOfBeastsTreasure = () =>
  numberSetting(Setting.BOSS_TREASURE_NOTICE) + numberSetting(Setting.BOSS_TREASURE_LASTS);

/**
 * Puts up the chests of the beast's treasure around the cell on which the beast was beaten, but never beyond the edge of
 * the map. Players can gather them a little later.
 */
export function leaveBeastsTreasure(server: GameServer, treasureId: number, beatenAt: Point): void {
  const [width, height] = treasureFrame();
  const x = clamp(beatenAt.x, width / 2, TREASURE_MAP.columns - width / 2);
  const y = clamp(beatenAt.y, height / 2, TREASURE_MAP.rows - height / 2);
  const treasure = Object.assign(server.world.slice('beastsTreasure', noBeastsTreasure), {
    treasure: treasureId,
    place: `${x}:${y}`,
    opened: Math.floor(server.now),
  });
  const gatheringBegins = treasure.opened + numberSetting(Setting.BOSS_TREASURE_NOTICE);
  putUpChests(server, treasure, { from: gatheringBegins, isOfBeast: true }, seeded(treasure.opened));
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
    { treasureType: BEASTS_TREASURE, serverId: OWN_SERVER, ...treasureRecord(beastsTreasureOf(server)) },
  ],
});

export const sendTreasures = (server: GameServer): void =>
  server.pushToAll(
    'ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq',
    treasureInfo(server),
  );

/** Adds a march's find in the king's treasure to the list that players can read. */
export function logFind(server: GameServer, name: string, reward: string): void {
  const { finds } = treasureOf(server);
  // The text's values are separated by commas.
  finds.push({ text: FIND_TEXT, values: `${name.replaceAll(',', ' ')},${reward}`, time: server.now });
  finds.splice(0, finds.length - MOST_FINDS);
}
