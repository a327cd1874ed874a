import { ComFunConfig } from '../../core/ComFunConfig';
import { cellAt, cellCentre, type Point } from '../grid';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { MarchKind } from '../rules';

// What is under the player's finger while he drags a team over a field map: a march that the team can attack, or a cell.

/** A dragged team targets a march, not the cell below it, within this many map pixels of the middle of its hero. */
const MARCH_GRIP = 70;
const FEET_TO_MIDDLE = 30;

/** The march near a point of the map that a dragged team can attack; null if there is none. */
export function attackableMarchAt(point: Point): MarchingClass | null {
  const marches = [...ResouMapData.getMarchingData().values()];
  return marches.find((march) => march.IsShow && canBeAttacked(march) && isOver(march, point)) ?? null;
}

/** Whether a point of the map is on the picture of a march. */
const isOver = ({ CurrPos: feet }: MarchingClass, { x, y }: Point): boolean =>
  Math.abs(feet.x - x) < MARCH_GRIP && Math.abs(feet.y - FEET_TO_MIDDLE - y) < MARCH_GRIP;

/**
 * Whether the player can attack the march. Escorts (carts with goods) can be attacked even by allies of their owner.
 */
function canBeAttacked(march: MarchingClass): boolean {
  return march.marchingType === MarchKind.ESCORT ? !march.IsMy() : !march.IsSameLegionOrMy() && !march.isUnseen();
}

/**
 * Whether a team stands at this point of the map. An order to go there would end its ambush or its work, so the player
 * releases a dragged team over itself to leave it there.
 */
export function standsAt(march: MarchingClass, point: Point): boolean {
  const cell = cellAt(point.x, point.y);
  const { point: ownCell } = march.aimsData;
  const isOnOwnCell = cell.x === ownCell.x && cell.y === ownCell.y;
  return march.getMarchIsStationed() && (isOnOwnCell || isOver(march, point));
}

/** Where the preview of a route to a point ends: in the middle of its cell, but on a blocked cell at the point itself. */
export function endOfPreview(point: Point): Point {
  const { x, y } = cellAt(point.x, point.y);
  const isBlocked = ResouMapData.getNoMoveNodeByXY(x, y);
  return isBlocked ? point : cellCentre(x, y);
}

/** The name of the element or start area on a cell, otherwise its column and row. */
export function nameOfCell(x: number, y: number): string {
  const element = ResouMapData.getMapResDataToXY(x, y);
  const area = ResouMapData.JudgePosIsArea(x, y);
  return element?.ResTM?.name ?? area?.name ?? ComFunConfig.getFormatName('', `(${x},${y})`);
}
