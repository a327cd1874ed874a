import { cellKey, neighbours } from '../grid';
import { ManResClass } from './ManResClass';
import { shownVariant, storeOf } from '../shownMap';
import { ElementType } from '../rules';

// The elements of the field maps: what is on each of their cells. Maps are numbered by their variant: 0 is the treasure
// map, 1 to 4 are maps of the king war. `elements.ts` updates the elements from records of the server.

/** Elements by map variant (0 treasure map, 1 to 4 king war) and cell. */
export const MapResPos = new Map<number, Map<number, ManResClass>>();
/**
 * Special elements of the treasure map by kind and cell. Kinds 1 and 2: temporary treasures (`BaseTreasureClass`); 3:
 * summoned monsters; 4: chests.
 */
export const SpecialMapResPos = new Map<number, Map<number, ManResClass>>();
/** Cells of the start areas by map variant. Their key is the id of the area followed by the number of the cell. */
export const AreaInfo = new Map<number, Map<string, ManResClass>>();

/** Number of the middle cell among the nine cells of a start area. */
export const MIDDLE_CELL = 5;

/** All elements of a map, by cell. */
export const getMapResData = (variant = shownVariant()): Map<number, ManResClass> =>
  storeOf(MapResPos, variant, () => new Map());

export function getMapResDataToXY(x: number, y: number, variant = shownVariant()): ManResClass | null {
  return MapResPos.get(variant)?.get(cellKey(x, y)) ?? null;
}

/** The ruin that covers a cell, or null. A ruin covers its own cell and the three cells above it. */
export function isOccupiedBoxByXY(x: number, y: number): ManResClass | null {
  const below = neighbours(x, y).filter((cell) => cell.y > y);
  return (
    [{ x, y }, ...below, { x, y: y + 2 }]
      .map((cell) => getMapResDataToXY(cell.x, cell.y, 0))
      .find((element) => element?.ResTM?.type === ElementType.RUIN) ?? null
  );
}
