import { Graphics } from 'pixi.js';
import { CharData } from '../../player/CharData';
import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { type Rows, hasPlot, plotsIn } from '../plots/plotRows';
import { TemplateReader } from '../../core/TemplateReader';
import { UiObject } from '../../engine/ui/UiObject';
import { outlineOf } from './smallMapPlaces';
import { plotColourOf } from '../plots/plotColours';
import { splitList } from '../../core/splitList';

// Draws the plots (cells that servers have taken) on the picture of the small map

/** Smallest side of a drawn plot in cells. A plot is drawn larger than its cell, so that a single plot can be seen. */
const MIN_CELLS_DRAWN = 2;
/** Colours of the zones in which plots give different numbers of influence points. Only developers see these zones. */
const ZONE_COLOURS = ['#FFD700', '#FFF68F', '#00FF7F', '#20B2AA', '#0000FF', '#6A5ACD', '#CD5C5C'];

/** Draws the plots of a server, and those that it holds only for a limited time. */
export function drawPlots(ground: Graphics, picture: UiObject, server: number, rows: Rows): void {
  const cellWidth = picture.width / ResouMapData.MapSizewidth;
  const cellHeight = picture.height / ResouMapData.MapSizeheight;
  const addPlots = (x: number, y: number, columns = 1) =>
    ground.rect(
      x * cellWidth,
      y * cellHeight,
      Math.max(MIN_CELLS_DRAWN, columns) * cellWidth,
      MIN_CELLS_DRAWN * cellHeight,
    );
  // Adjacent plots of a row are drawn together, beginning with the first of them.
  for (const { x, y } of plotsIn(rows)) {
    const isFirst = !hasPlot(rows, x - 1, y);
    if (isFirst) addPlots(x, y, adjacentPlots(rows, x, y));
  }
  for (const { x, y } of temporaryPlotsOf(server)) addPlots(x, y);
  ground.fill({ color: plotColourOf(server), alpha: 0.45 });
}

/** Shows developers the zones of the map. A zone is written as rectangles of cells: "x:y:width:height,…". */
export function drawZones(ground: Graphics): void {
  TemplateReader.getTemplateArray(TemplateReader.HLMAPRESAREA).forEach(({ area }, i) => {
    const color = ZONE_COLOURS[i];
    if (!color) return;
    for (const rectangle of splitList(area)) {
      const [x, y, width, height] = rectangle.split(':').map(Number);
      ground.rect(...outlineOf({ x, y, width, height })).fill(color);
    }
  });
}

/** Number of plots side by side in row `y`, beginning with the one in column `x`. */
function adjacentPlots(rows: Rows, x: number, y: number): number {
  let end = x + 1;
  while (hasPlot(rows, end, y)) end++;
  return end - x;
}

/** Cells of the plots that a server holds only for a limited time. */
function temporaryPlotsOf(server: number): Point[] {
  const rows = [...(ResouMapData.OccupyTemporarySpaceInfoMap.get(server) ?? [])];
  // The server holds each plot until `endMs`.
  return rows.flatMap(([y, columns]) =>
    [...columns].filter(([, endMs]) => endMs / 1000 > CharData.time).map(([x]) => ({ x, y })),
  );
}
