import { ManageBasis } from '../core/ManageBasis';

/** Moves the view of the field map to a cell and marks it. */
export function showCell(x: number, y: number): void {
  const { TiledResouMap } = ManageBasis.classes;
  TiledResouMap.MapJumpToCoordinatePoint(x, y);
  const { inst } = TiledResouMap;
  if (!inst) return;
  inst.MoveOffSeleteItem = true;
  inst.ShowSeleteIlluminate(x, y, true);
}
