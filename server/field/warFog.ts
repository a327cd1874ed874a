import { Setting } from '../../src/core/settings';
import { cellCentre, KING_WAR_MAP } from '../../src/fieldmap/grid';
import { type Rows, setPlot } from '../../src/fieldmap/plots/plotRows';
import type { GameServer } from '../core/GameServer';
import { existingRow, setting } from '../core/tables';
import { type March, placeAt } from './March';
import { changeWar, type War } from './warState';

// The fog on the maps of the king war. Each side sees its start area and all places where its marches have been.

/** Width and height of a fog cell, in pixels. */
const FOG_CELL = 64;

/** Number of the side to which onlookers belong. */
export const ONLOOKERS = 0;

/** Removes the fog of a new map over the start area of each side, for that side. Onlookers see the whole map. */
export function uncoverStartAreas(war: War): void {
  const { x: right, y: bottom } = cellCentre(KING_WAR_MAP.columns, KING_WAR_MAP.rows);
  const wholeMap = [0, 0, Math.ceil(right / FOG_CELL), Math.ceil(bottom / FOG_CELL)];
  uncoverFog(war, ONLOOKERS, wholeMap);

  for (const { area, legion: side } of war.sides) {
    const [x, y, width, height] = existingRow('HLMAPFACTIONKINGAREA', area).area.split(':').map(Number);
    const from = cellCentre(x, y);
    const to = cellCentre(x + width, y + height);
    const startArea = [from.x, from.y, to.x, to.y].map((pixel) => Math.round(pixel / FOG_CELL));
    uncoverFog(war, side, startArea);
  }
}

/** Removes the fog around a march, for its side. */
export function liftFog(server: GameServer, march: March): void {
  // Distances from the march, in fog cells.
  const [left, right, top, bottom] = setting(Setting.CLOUD_LIFTED).split(':').map(Number);
  const { x, y } = placeAt(march, server.now);
  const column = Math.round(x / FOG_CELL);
  const line = Math.round(y / FOG_CELL);
  const area = [column + left, line + top, column + right, line + bottom];
  uncoverFog(changeWar(server, march.map), march.leader.side, area);
}

/** Removes the fog for a side in an area: left, top, right and bottom, in fog cells. */
function uncoverFog(war: War, side: number, [left, top, right, bottom]: number[]): void {
  const fogRows = (war.fog[side] ??= {});
  for (let y = Math.max(0, top); y <= bottom; y++) {
    const row: Rows = new Map([[y, (fogRows[y] ??= [])]]);
    for (let x = Math.max(0, left); x <= right; x++) setPlot(row, x, y, true);
  }
}
