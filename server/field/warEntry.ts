import { cellCentre, type Point } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { KING_WAR, placeOfArea } from './land';
import type { March } from './March';
import { saveMarch } from './marchUpdates';
import { walk } from './marchWays';
import { liftFog } from './warFog';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { readProps } from '../../src/core/readProps';
import { PER_10000, Errand } from '../../src/fieldmap/rules';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { row } from '../core/tables';
import { Contest } from '../core/warCalendar';
import { courtOf } from '../court/court';
import { ownSide } from './kingWarPlace';
import { marchesOf } from './marches';
import { contestOf, phases, warOf } from './warState';

// How teams enter the king war, and how they are sent across its maps. `warMarches` has what they do there.

/** Puts a team into the start area of its side. */
export function enterWar(server: GameServer, march: March, side: { legion: number; map: number }, cell: Point): void {
  march.leader.side = side.legion;
  if (hasBanner(server, side.legion)) march.power = powerWithBanner(march.power);
  saveMarch(server, Object.assign(march, { map: side.map, target: cell, at: cellCentre(cell.x, cell.y) }));
  liftFog(server, march);
}

export const homeOfSide = (area: number): Point => placeOfArea(area, KING_WAR);

/** Sends a march to a cell. Returns false if no route leads there. */
export function sendInWar(server: GameServer, march: March, target: Point, changes: Partial<March> = {}): boolean {
  return walk(server, march, cellCentre(target.x, target.y), server.now, { target, errand: Errand.GO, ...changes });
}

// The banner, a buff that strengthens the teams of the legion that holds the throne

/** Id of the buff. */
const BANNER = 2001;

/** Whether teams of this legion have the banner. Only in wars of legions, not in those between servers. */
export const hasBanner = (server: GameServer, legion: number): boolean =>
  contestOf(server) === Contest.LEGIONS && courtOf(server).legion === legion;

function powerWithBanner(power: number): number {
  const gains = readProps(row('HBUFF', BANNER)?.prop);
  // The mean of the banner's shares of attack and defence.
  const share = gains.reduce((sum, gain) => sum + gain.share, 0) / Math.max(1, gains.length) / PER_10000;
  return Math.floor(power * (1 + share));
}

/** Message with the banner of each of the player's teams; without buffs if his legion does not hold the throne. */
export function bannersOf(context: Context) {
  const { server, player } = context;
  const side = ownSide(context);
  const endTime = phases(warOf(server)).mapCloses;
  const teams = side && hasBanner(server, side.legion) ? marchesOf(server, player, side.map) : [];
  const buffs = teams.map(({ key }) => [key, { buff: [{ id: BANNER, endTime, heroUidStr: key }] }]);
  return { funcId: FunctionManageIdx.DYNASTY_HEGMONY, buffs: Object.fromEntries(buffs) };
}

on('ProtoBuff_BuffGetPlayerBuffsReq', ({ funcId }, context) =>
  funcId === FunctionManageIdx.DYNASTY_HEGMONY ? bannersOf(context) : { funcId },
);
