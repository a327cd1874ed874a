import { cellCentre, type Point } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { KING_WAR, placeOfArea } from './land';
import { Errand, type March } from './March';
import { saveMarch } from './marchUpdates';
import { walk } from './marchWays';
import { liftFog } from './warFog';
import { hasBanner, powerWithBanner } from './kingWarBanner';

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
