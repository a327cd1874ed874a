import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { KING } from '../../src/court/powerRules';
import { ofWeek, seasonNumber, weekStart } from '../core/weekly';
import { courtOf } from '../court/court';
import type { GameServer } from '../core/GameServer';
import { profileOf } from '../player/profile';
import { numberSetting, type Row, table } from '../core/tables';
import { KINGS_TREASURE, putUpChests, removeChests, BEASTS_TREASURE } from './treasureChests';
import { beastsTreasureOf, secondsOfBeastsTreasure } from './beastsTreasure';

// The king's treasure, whose chests all players can gather on the treasure map. Once a week the king chooses a treasure
// and its place, and opens it (`openTreasure`). If he does not, it opens by itself near the end of the week. Players
// can read who has found what in this week's treasure and in earlier ones.
//
// `clearTreasures` removes the chests when their time is over, also those that the beast has left (`beastsTreasure`).

const FIND_TEXT = 802086;
const KEPT_CHAPTERS = 10;
const MOST_FINDS = 50;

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
export interface Treasure extends Omit<Chapter, 'season' | 'king'> {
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

/** Opens the king's treasure. If he has chosen no treasure or place, it is the smallest one at a random place. */
export function openTreasure(server: GameServer, at = server.now): void {
  const treasure = treasureOf(server);
  treasure.opened = Math.floor(at);
  const random = seeded(treasure.opened);
  treasure.place ||= treasurePlaces()[Math.floor(random() * treasurePlaces().length)];
  treasure.treasure ||= treasureRows()[0].id;
  putUpChests(server, treasure, { from: gatheringFrom(treasure) }, random);
}

/** Removes treasures whose time is over, except chests that a march is still gathering. */
export function clearTreasures(server: GameServer): void {
  const { now } = server;
  const kingsTreasure = treasureOf(server);
  if (!kingsTreasure.opened || now >= gatheringEnds(kingsTreasure)) removeChests(server, KINGS_TREASURE);
  if (now >= beastsTreasureOf(server).opened + secondsOfBeastsTreasure()) removeChests(server, BEASTS_TREASURE);
}

/** Adds a march's find in the king's treasure to the list that players can read. */
export function logFind(server: GameServer, name: string, reward: string): void {
  const { finds } = treasureOf(server);
  // The text's values are separated by commas.
  finds.push({ text: FIND_TEXT, values: `${name.replaceAll(',', ' ')},${reward}`, time: server.now });
  finds.splice(0, finds.length - MOST_FINDS);
}
