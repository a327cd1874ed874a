import { MARGIN, Site, randomAt } from './Site';
import type { Spot } from './lines';
import { drawPeak } from './peaks';

const PEAK_CELL: Spot = [64, 40];
/** Depth in a mountain range from which there are peaks instead of trees. */
export const PEAK_DEPTH = 0.4;
/** Mountains stand only on ground that is at least this high. */
const LOWEST_MOUNTAIN_GROUND = 0.22;
/** Least distance from roads and rivers, in units. */
const DISTANCE_OF_PEAKS = 40;
/** Size of a peak at the edge of its mountain range, and how much larger peaks are in the middle of the range. */
const SMALLEST_PEAK = 0.15;
const PEAK_GROWTH = 1.05;

/** Places mountains where a mountain range is high enough. There is at most one of them in each cell of a grid. */
export function placePeaks(site: Site): void {
  const { left, top, width, height } = site.terrain;
  const [cellWidth, cellHeight, margin] = [...PEAK_CELL, MARGIN].map((length) => length * site.treeSize);
  const firstRow = Math.floor((top - margin) / cellHeight);
  // Every second row is shifted to the right by half a cell, so one more cell at the left may be visible.
  const firstColumn = Math.floor((left - margin) / cellWidth) - 1;
  for (let row = firstRow; row * cellHeight < top + height + margin; row++)
    for (let column = firstColumn; column * cellWidth < left + width + margin; column++)
      placePeak(site, column, row, cellWidth, cellHeight);
}

/**
 * Places a mountain at a random point of a cell, if the cell lies in a mountain range. Mountains are larger towards the
 * middle of their range.
 */
function placePeak(site: Site, column: number, row: number, cellWidth: number, cellHeight: number): void {
  const { context, terrain, treeSize } = site;
  const random = randomAt(terrain.plan.seed + 2, column, row);
  // Every second row is shifted by half a cell.
  const rowShift = (row % 2) / 2;
  const x = (column + rowShift + random() * 0.6) * cellWidth;
  const y = (row + random() * 0.7) * cellHeight;
  // From 0 at the edge of the range to about 1 in its middle.
  const depthInRange = terrain.depthInRangeAt(x, y);
  if (depthInRange < PEAK_DEPTH || terrain.at(x, y).height < LOWEST_MOUNTAIN_GROUND) return;
  if (!site.isFree(x, y, DISTANCE_OF_PEAKS) || site.isField(x, y)) return;
  const size = (SMALLEST_PEAK + depthInRange * PEAK_GROWTH) * treeSize;
  const season = terrain.seasonAt(x, y);
  site.standing.push({ y, draw: () => drawPeak(context, x, y, size, season, random) });
}
