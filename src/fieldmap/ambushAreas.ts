import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { LegionData } from '../legion/LegionData';
import { cellAt, cellCentre, cellKey, type Point } from './grid';
import type { MarchingClass } from './marches/MarchingClass';
import { MarchStatus } from './rules';
import { getMarchingData } from './marches/marchIndex';
import { shownVariant } from './shownMap';

/** Cells of the displayed map in which the player's marches in ambush attack enemies, by key of the march. */
export const MyTeamAmbushArea = new Map<string, number[]>();
/** Cells of the displayed map in which marches in ambush of the player's legion attack enemies, by key of the march. */
export const MyLegionTeamAmbushArea = new Map<string, number[]>();
/** All cells of `MyTeamAmbushArea`. */
export const MyAmbushArea = new Set<number>();
/** All cells of `MyLegionTeamAmbushArea`. */
export const MyLegionAmbushArea = new Set<number>();

/**
 * Extra columns and rows that are searched around an ambush area. Rows are shifted against each other, so the area can
 * contain cells beyond those at its corners.
 */
const CELL_MARGIN = 2;
/** Id of the legion for which the areas were last found. */
let BeforeLeginId = 0;

/** For each kind of area: the cells by march, and all cells of these marches together. */
const areas = [
  [MyTeamAmbushArea, MyAmbushArea],
  [MyLegionTeamAmbushArea, MyLegionAmbushArea],
] as const;

export function clearAmbushAreas(): void {
  for (const [byMarch, union] of areas) {
    byMarch.clear();
    union.clear();
  }
}

/** Collects the cells of all marches in `changedAreas` after one of them has changed. */
function updateWatchedCells(changedAreas: Map<string, number[]>): void {
  for (const [byMarch, union] of areas) {
    if (byMarch !== changedAreas) continue;
    union.clear();
    for (const cells of byMarch.values()) for (const cell of cells) union.add(cell);
  }
  GameEventManager.event(GameEventType.RMAP_AMBUSHAREA_UPDATA);
}

/** Stores the area that a march in ambush watches, if the player may see this ambush on the displayed map. */
export function AddAmbushAreaInfo(march: MarchingClass): void {
  if (march.status !== MarchStatus.AMBUSHES || !march.AmbushCoordinates || march.isUnseen()) return;
  if (march.MapType !== shownVariant()) return;
  const teams = march.IsMy() ? MyTeamAmbushArea : MyLegionTeamAmbushArea;
  teams.set(march.heroUIdsStr, cellsInside(march.AmbushCoordinates));
  updateWatchedCells(teams);
}

export function DeleteAmbushAreaInfo(march: MarchingClass): void {
  for (const [teams] of areas) if (teams.delete(march.heroUIdsStr)) updateWatchedCells(teams);
}

/**
 * A player sees the ambushes of his own legion only. When his legion has changed, finds the areas again and returns
 * true.
 */
export function LeginChangeCalculationAmbushArea(): boolean {
  const { legionID } = LegionData.inst;
  if (legionID === BeforeLeginId) return false;
  BeforeLeginId = legionID;
  clearAmbushAreas();
  for (const march of getMarchingData().values()) AddAmbushAreaInfo(march);
  GameEventManager.event(GameEventType.RMAP_AMBUSHAREA_UPDATA);
  return true;
}

/** Keys of the cells whose centre is inside a polygon. `outline`: its corners in map pixels. */
function cellsInside(outline: readonly Point[]): number[] {
  const xs = outline.map(({ x }) => x);
  const ys = outline.map(({ y }) => y);
  const first = cellAt(Math.min(...xs), Math.min(...ys));
  const last = cellAt(Math.max(...xs), Math.max(...ys));
  const cells: number[] = [];
  for (let x = Math.max(first.x - CELL_MARGIN, 0); x <= last.x + CELL_MARGIN; x++)
    for (let y = Math.max(first.y - CELL_MARGIN, 0); y <= last.y + CELL_MARGIN; y++)
      if (isInside(cellCentre(x, y), outline)) cells.push(cellKey(x, y));
  return cells;
}

/** Whether a point is inside a polygon: a line from the point to the right crosses its edges an odd number of times. */
function isInside({ x, y }: Point, outline: readonly Point[]): boolean {
  const crossedEdges = outline.filter((from, i) => {
    const to = outline[(i + 1) % outline.length];
    const isAtHeight = from.y > y !== to.y > y;
    return isAtHeight && x < ((to.x - from.x) * (y - from.y)) / (to.y - from.y) + from.x;
  });
  return crossedEdges.length % 2 === 1;
}
