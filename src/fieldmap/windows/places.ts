import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { TiledResouMap } from '../ground/TiledResouMap';

/** Length of each time unit in seconds, and id of the text with its name. */
const TIME_UNITS = [
  [2_592_000, 106071],
  [86_400, 106072],
  [3600, 106073],
  [60, 106074],
] as const;

/** Age as a number of time units, and id of the text with the name of the unit. */
export function ageOf(seconds: number): [count: number, unit: (typeof TIME_UNITS)[number][1]] {
  const minutes = TIME_UNITS[3];
  const [length, unit] = TIME_UNITS.find(([unitLength]) => seconds > unitLength) ?? minutes;
  return [Math.floor(Math.max(0, seconds) / length), unit];
}

/** Shows a cell of the map and marks it until the view moves. */
export function goToCell({ x, y }: Point): void {
  TiledResouMap.MapJumpToCoordinatePoint(x, y);
  const map = ResouMapData.TiledResInt;
  if (!map) return;
  map.ShowSeleteIlluminate(x, y, true);
  map.MoveOffSeleteItem = true;
}
