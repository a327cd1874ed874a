import { cellCentre, type Point } from '../grid';
import { ResouMapData } from '../ResouMapData';

/** Moves the view of the displayed map to a cell, and marks the cell until the map moves. */
export function jumpToCell({ x, y }: Point): void {
  const map = ResouMapData.TiledResInt;
  if (!map) return;
  const place = cellCentre(x, y);
  map.MapJumpToPixelPoint(place.x, place.y, false);
  map.MoveOffSeleteItem = true;
  map.ShowSeleteIlluminate(x, y, true);
}
