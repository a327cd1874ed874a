import { HOUR } from '../../src/core/day';
import { NPC_LEGION } from '../../src/worldmap/cityRules';
import { type City, everyCity, isNormal } from '../cities/cities';
// Each second, wars change the cities before missions count them.
import '../cities/cityWars';
import { type Deed, onDeed } from './deeds';
import { warOf, decidedThrone } from '../field/warState';
import type { GameServer } from '../core/GameServer';
import { addHabit } from '../lords/lords';
import { onPeriodEnd } from '../core/periods';
import { table } from '../core/tables';
import { type Mission, begunChapters, chaptersOf, chapterOf } from './chapters';

// The missions on which all players of a server work together. Most count what players do (`countTogether`). Others
// count something in the world, such as the cities held, when the progress is read (`countOfWorld`).

/**
 * Kinds of missions that count something in the whole world, such as the cities held. All other missions count deeds of
 * players.
 */
export enum WorldDeed {
  CITIES_HELD = 201,
  LEGENDS_BEATEN = 202,
  WARS_FOR_THE_THRONE = 203,
}

const isOfWorld = ({ type }: Pick<Mission, 'type'>) => type in WorldDeed;

const countsOf = (server: GameServer) => server.world.slice('serverMissions', () => ({}) as Record<string, number>);

/** Goal of a mission. If all players count together, it grows with the number of computer players. */
export const goalOf = (server: GameServer, { type, times, each }: Mission) =>
  each || isOfWorld({ type }) ? times : times * Math.max(1, server.computerPlayers);

/** When the last chapter ends, in server seconds. */
export const lastEnd = (server: GameServer): number => chaptersOf(server).at(-1)!.end;

// Counting

for (const type of new Set([...table('SERVER_MISSION').values()].map((mission) => mission.type)))
  onDeed(type, ({ server }, times) => countTogether(server, type, times));

/** Adds to the shared missions of all chapters that have begun. */
export function countTogether(server: GameServer, type: Deed | WorldDeed, times = 1): void {
  for (const mission of begunChapters(server).flatMap(({ missions }) => missions))
    if (mission.type === type && !mission.each) addCount(server, mission, times);
}

function addCount(server: GameServer, mission: Mission, times: number): void {
  const counts = countsOf(server);
  counts[mission.id] = Math.min(goalOf(server, mission), (counts[mission.id] ?? 0) + times);
}

/** Part of a chapter's time after which computer players have completed their share of its missions. */
const COMPUTER_PLAYERS_DONE_AFTER = 0.6;
const SECONDS_BETWEEN_ACTIONS = 6 * HOUR;

/** Computer players contribute their share to every mission of a chapter, with some random variation. */
addHabit(SECONDS_BETWEEN_ACTIONS, (_lord, { server, now, random }) => {
  for (const { start, end, missions } of chaptersOf(server)) {
    const hasBegun = start <= now;
    if (!hasBegun) continue;
    const actionsUntilDone = ((end - start) * COMPUTER_PLAYERS_DONE_AFTER) / SECONDS_BETWEEN_ACTIONS;
    for (const mission of missions)
      if (!mission.each && !isOfWorld(mission))
        addCount(server, mission, Math.floor((2 * mission.times * random()) / actionsUntilDone + random()));
  }
});

// Progress

/**
 * Progress of all players together in a shared mission. Held cities and wars for the throne are counted now, other
 * deeds when they happen. After the end of the chapters the cities are reset, so the progress that was saved before
 * counts.
 */
export function countOfWorld(server: GameServer, { id, type }: Mission): number {
  const savedCount = countsOf(server)[id];
  const isOver = server.now >= lastEnd(server);
  if (isOver && savedCount !== undefined) return savedCount;
  switch (type) {
    case WorldDeed.CITIES_HELD: {
      const isHeldByPlayers = ({ owner }: City) => !!owner && owner !== NPC_LEGION;
      return everyCity(server).filter((city) => isNormal(city.id) && isHeldByPlayers(city)).length;
    }
    case WorldDeed.WARS_FOR_THE_THRONE: {
      const chapterStart = chapterOf(server, id)?.start ?? Infinity;
      const roundsOfChapter = warOf(server).rounds.filter(({ start = 0 }) => start >= chapterStart);
      return roundsOfChapter.filter(decidedThrone).length;
    }
    default:
      return savedCount ?? 0;
  }
}

/** The cities are reset when the chapters end, so save the counts that were reached. */
onPeriodEnd('chapters', lastEnd, (server) => {
  for (const mission of chaptersOf(server).flatMap(({ missions }) => missions))
    if (isOfWorld(mission)) countsOf(server)[mission.id] = countOfWorld(server, mission);
});
