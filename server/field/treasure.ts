import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { cellKey, cellOfKey, cellOfText, neighbours, type Point } from '../../src/fieldmap/grid';
import { ofWeek, seasonNumber, WEEK, weekStart } from '../arena/week';
import { court, KING } from '../court';
import type { GameServer } from '../GameServer';
import { profile } from '../profile';
import { numberSetting, row, setting, type Row, table } from '../tables';
import { canStand } from './land';
import { holderOf, tellSite } from './marches';
import { addSite, removeSite, siteAt, sitesOf } from './sites';

// Once a week the king has a treasure carried out to the wide land, where everybody may gather it.

export const KINGS_TREASURE = 1;
const FIND = 802086;
const KEPT = 10;
const MOST_FINDS = 50;
const TRIES = 200;

interface Chapter {
  season: number;
  king: string;
  treasure: number;
  /** 0: it stayed in the vaults. */
  opened: number;
  finds: { text: number; values: string; time: number }[];
}

interface Treasure extends Omit<Chapter, 'season' | 'king'> {
  /** "x:y", empty before it is known. */
  place: string;
  searches: number;
  moves: number;
  /** When it must be opened, 0 for the end of the week. */
  limit?: number;
}

const ready = (): Treasure => ({ treasure: 0, opened: 0, finds: [], place: '', searches: 0, moves: 0 });

export const chapters = (server: GameServer) => server.world.slice('treasureLog', () => ({ all: [] as Chapter[] })).all;

export const kingsName = (server: GameServer): string => {
  const king = server.playerByUid(court(server).posts[KING]?.uid ?? 0);
  return king ? profile(king).name : '';
};

export const treasureOf = (server: GameServer): Treasure =>
  ofWeek(server, 'kingsTreasure', ready, (_server, { treasure, opened, finds }) => {
    const all = chapters(server);
    all.push({ season: seasonNumber(server) - 1, king: kingsName(server), treasure, opened, finds });
    all.splice(0, all.length - KEPT);
  });

export const latestOpening = (server: GameServer): number => treasureOf(server).limit || weekStart(server.now) + WEEK;
export const gatheringFrom = (own: Treasure): number => own.opened + numberSetting(Setting.TREASURE_NOTICE);
export const gatheringEnds = (own: Treasure): number => gatheringFrom(own) + numberSetting(Setting.TREASURE_LASTS);

export const treasures = (): Row<'HLMAPKINGDOMTREASURE'>[] =>
  [...table('HLMAPKINGDOMTREASURE').values()].filter(({ type }) => type === KINGS_TREASURE).sort((a, b) => a.lv - b.lv);

export const places = (): string[] => treasures()[0].area.split(',');

/** Left, right, top and bottom cell around its place. */
export function areaOf(place: string): [left: number, right: number, top: number, bottom: number] {
  const { x, y } = cellOfText(place);
  const [, [, width, height]] = setting(Setting.TREASURE_FRAMES)
    .split(',')
    .map((frame) => frame.split(':').map(Number));
  return [x - width / 2, x + width / 2, y - height / 2, y + height / 2];
}

/** The chests are put up; nobody may touch them before the gathering begins. */
export function openTreasure(server: GameServer, at = server.now): void {
  const own = treasureOf(server);
  own.opened = Math.floor(at);
  const random = seeded(own.opened);
  own.place ||= places()[Math.floor(random() * places().length)];
  own.treasure ||= treasures()[0].id;
  const [left, right, top, bottom] = areaOf(own.place);
  const someCell = (): Point => ({
    x: left + Math.floor(random() * (right - left)),
    y: top + Math.floor(random() * (bottom - top)),
  });
  const isFree = (cell: Point) => canStand(cell) && !siteAt(server, cell) && !holderOf(server, cell);
  for (const [id, count] of row('HLMAPKINGDOMTREASURE', own.treasure)!
    .range.split(',')
    .map((part) => part.split(':').map(Number)))
    for (let i = 0; i < count; i++)
      for (let tries = 0; tries < TRIES; tries++) {
        const cell = someCell();
        if (!isFree(cell) || neighbours(cell.x, cell.y).some((next) => siteAt(server, next)?.from)) continue;
        const key = cellKey(cell.x, cell.y);
        const left = Number(row('HLMAPELEMENT', id)!.data.split(':')[2]);
        addSite(server, key, { id, left, health: 10_000, opened: [], from: gatheringFrom(own) });
        tellSite(server, key);
        break;
      }
}

export const chestsOf = (server: GameServer) => Object.entries(sitesOf(server)).filter(([, { from }]) => from);

/** Whoever still gathers when it is over may finish. */
export function clearTreasure(server: GameServer): void {
  const own = treasureOf(server);
  if (own.opened && server.now < gatheringEnds(own)) return;
  for (const [key] of chestsOf(server)) {
    const cell = cellOfKey(Number(key));
    if (holderOf(server, cell)) continue;
    removeSite(server, Number(key));
    tellSite(server, Number(key));
  }
}

export function noteFind(server: GameServer, name: string, reward: string): void {
  const { finds } = treasureOf(server);
  finds.push({ text: FIND, values: `${name.replaceAll(',', ' ')},${reward}`, time: server.now });
  finds.splice(0, finds.length - MOST_FINDS);
}
