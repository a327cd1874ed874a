import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { LegionData } from '../legion/LegionData';
import { cellAt, cellCentre, cellKey, type Point } from './grid';
import { type MarchingClass, MarchStatus } from './MarchingClass';
import { getMarchingData } from './marchIndex';
import { shownVariant } from './shownMap';

/** Cells of the displayed map in which the player's marches in ambush attack enemies, by key of the march. */
export const MyTeamAmbushArea = new Map<string, number[]>();
/** Cells of the displayed map in which marches in ambush of the player's legion attack enemies, by key of the march. */
export const MyLegionTeamAmbushArea = new Map<string, number[]>();
/** All cells of `MyTeamAmbushArea`. */
export const MyAmbushArea = new Set<number>();
/** All cells of `MyLegionTeamAmbushArea`. */
export const MyLegionAmbushArea = new Set<number>();

const CELL_MARGIN = 2;
let BeforeLeginId = 0;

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

function updateWatchedCells(teams: Map<string, number[]>): void {
  for (const [byMarch, union] of areas) {
    if (byMarch !== teams) continue;
    union.clear();
    for (const cells of byMarch.values()) for (const cell of cells) union.add(cell);
  }
  GameEventManager.event(GameEventType.RMAP_AMBUSHAREA_UPDATA);
}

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

function isInside({ x, y }: Point, outline: readonly Point[]): boolean {
  return outline.reduce((inside, a, i) => {
    const b = outline[(i + 1) % outline.length];
    const crosses = a.y > y !== b.y > y && x < ((b.x - a.x) * (y - a.y)) / (b.y - a.y) + a.x;
    return crosses ? !inside : inside;
  }, false);
}
