import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { readProps } from '../../src/core/readProps';
import { PER_10000 } from '../../src/fieldmap/rules';
import type { GameServer } from '../core/GameServer';
import { courtOf } from '../court/court';
import { Contest } from '../core/warCalendar';
import { row } from '../core/tables';
import { KING_WAR, placeOfArea } from './land';
import { Errand, type March } from './March';
import { saveMarch } from './marchUpdates';
import { contestOf } from './warState';
import { walk } from './marchWays';
import { liftFog } from './warFog';

// How teams enter the king war, and how they are sent across its maps. `warMarches` has what they do there.

/** Id of the buff that the teams of the king's legion have. */
export const BANNER = 2001;

/** Puts a team into the start area of its side. */
export function enterWar(server: GameServer, march: March, side: { legion: number; map: number }, cell: Point): void {
  march.leader.side = side.legion;
  // In wars of legions, the banner strengthens the teams of the legion that holds the throne.
  if (hasBanner(server, side.legion)) {
    const gains = readProps(row('HBUFF', BANNER)?.prop);
    // The mean of the banner's shares of attack and defence.
    const share = gains.reduce((sum, gain) => sum + gain.share, 0) / Math.max(1, gains.length) / PER_10000;
    march.power = Math.floor(march.power * (1 + share));
  }
  saveMarch(server, Object.assign(march, { map: side.map, target: cell, at: cellCentre(cell.x, cell.y) }));
  liftFog(server, march);
}

/** Whether teams of this legion have the buff `BANNER`: the legion that holds the throne has it in wars of legions. */
export const hasBanner = (server: GameServer, legion: number): boolean =>
  contestOf(server) === Contest.LEGIONS && courtOf(server).legion === legion;

export const homeOfSide = (area: number): Point => placeOfArea(area, KING_WAR);

/** Sends a march to a cell. Returns false if no route leads there. */
export function sendInWar(server: GameServer, march: March, target: Point, changes: Partial<March> = {}): boolean {
  return walk(server, march, cellCentre(target.x, target.y), server.now, { target, errand: Errand.GO, ...changes });
}
