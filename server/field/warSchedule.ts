import { DAY, midnight } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { Contest, FINAL_STAGE, throneWar, WAR_MAPS_OPEN_AT, warAt } from '../core/warCalendar';
import { table } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';
import { REALMS } from './realms';
import { throneOf } from './throne';
import { contestOf, isWarOn, type War, warOf } from './warState';

// When the king wars begin, and which sides fight on which map. A side is a legion or, in a season, a server. It has a
// start area on its map: `{ area: 1001, legion: 7 }`, where `legion` is the uid of the legion or the number of the
// server.

/** When the war maps open on the day of `now`, if there is a war. */
export const openingTime = (now: number): number => midnight(now) + WAR_MAPS_OPEN_AT;

/** When the next war opens its maps. */
export function nextStart(server: GameServer): number {
  let start = openingTime(server.now);
  while (start <= server.now || !warAt(server, start)) start += DAY;
  return start;
}

/** When the next war for the throne begins, with its first evening. */
export function nextThroneWar(server: GameServer): number {
  const start = throneWar(server) + WAR_MAPS_OPEN_AT;
  return start > server.now ? start : throneWar(server, start + FINAL_STAGE * DAY) + WAR_MAPS_OPEN_AT;
}

/**
 * The current king war, or else the next one: its kind of contest, and the sides of its first map. `sides` is empty for
 * a coming war of legions.
 */
export function contestants(server: GameServer): { contest: Contest; sides: DeepReadonly<War['sides']> } {
  const war = warOf(server);
  if (isWarOn(server)) return { contest: contestOf(server), sides: war.sides };
  const contest = warAt(server, nextStart(server))!.contest;
  return { contest, sides: contest === Contest.LEGIONS ? [] : sidesOf(server, contest)[0] };
}

/** The legions or servers that fight on each map, with their start areas. */
export function sidesOf(server: GameServer, contest: Contest): War['sides'][] {
  const areas = [...table('HLMAPFACTIONKINGAREA').values()].filter(({ type }) => type === contest);
  const groups =
    contest === Contest.LEGIONS ? throneOf(server).groups.map((group) => group.map(({ uid }) => uid)) : [REALMS];
  return groups.map((group) => group.slice(0, areas.length).map((legion, i) => ({ area: areas[i].id, legion })));
}
