import type { Point } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { TiledResouMap } from '../TiledResouMap';

const MARKS = [
  [2_592_000, 106071],
  [86_400, 106072],
  [3600, 106073],
  [60, 106074],
] as const;

/** How long ago, as a number with the text of its unit. */
export function ageOf(seconds: number): [count: number, unit: (typeof MARKS)[number][1]] {
  const [length, unit] = MARKS.find(([least]) => seconds > least) ?? MARKS[3];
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
