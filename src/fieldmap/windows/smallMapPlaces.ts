import { cellCentre, type Point, type Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';

// Positions on the picture of the small map (`RMapSmallMap`)

/** Converts map pixels to a position on the picture. */
export function placeOf({ x, y }: Point): Point {
  return { x: x * ResouMapData.ScalingRatioWidth, y: y * ResouMapData.ScalingRatioHeight };
}

/** Converts a rectangle of cells to position and size on the picture. */
export function outlineOf({ x, y, width, height }: Rect): [x: number, y: number, width: number, height: number] {
  const from = placeOf(cellCentre(x, y));
  const to = placeOf(cellCentre(x + width, y + height));
  return [from.x, from.y, to.x - from.x, to.y - from.y];
}
