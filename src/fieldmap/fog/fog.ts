import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { Reply } from '../../proto/Proto';
import { exploredBits, exploredRanges, fogCellAt, isExplored, lastFogCell, setExplored } from './fogCells';
import { clearCorners, markCorners } from './fogCorners';
import type { Point } from '../grid';
import { getMarchingMoveData } from '../marches/marchIndex';
import { shownVariant } from '../shownMap';

// Explores the fog on the maps of the king war. When the player enters a map, the server sends the fog cells that his
// side has already explored (`receiveExploredCells`). From then on, moving marches explore the fog around them
// (`exploreAroundMarches`, which the map calls again and again).
//
// The map draws its fog again at the event `RMAP_CLOUD_DISPEL_UPDATA`, and the small map when one of its methods is
// called.

/** The small map of the king war, which draws the fog too. */
const smallMap = () => ManageBasis.PanelManage.getPanelById(PanelManageIdx.HMAP_UPUI, false)?.map;

/**
 * Replaces the explored fog cells by those that the server has sent. In each row of the reply, `x` contains the columns
 * as bits, like `exploredBits`.
 */
export function receiveExploredCells({
  pointFogInfo: rows,
}: Pick<Reply<'ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq'>, 'pointFogInfo'>): void {
  const isKingWar = shownVariant() > 0;
  if (!isKingWar) return;
  clearFog();
  smallMap()?.CloudMaskUpData();
  // The small map draws its fog once, when all rows are known.
  const redraw = false;
  for (const { y: row, x: words } of rows) {
    exploredBits[row] = [...words];
    for (const { first, last } of exploredRanges(row)) {
      for (let column = first; column <= last; column++) showExplored(column, row, redraw);
      showExploredRange(first, last, row, redraw);
    }
  }
  smallMap()?.ShowDispelGraphics();
  GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

/**
 * Explores the fog around moving marches of the player's side, and around the march that carries the grail, whichever
 * side it belongs to.
 */
export function exploreAroundMarches(): void {
  const sight = sightOfMarches();
  let hasExplored = false;
  for (const march of getMarchingMoveData()) {
    const carriesGrail = march.holyGrailId === SysGameConfig.HEGEMONY_GRAIL;
    if (!march.IsSameLegionOrMy() && !carriesGrail) continue;
    for (const { x: column, y: row } of foggyCellsAround(march.CurrPos, sight)) {
      setExplored(column, row);
      showExplored(column, row);
      hasExplored = true;
    }
  }
  // The clouds and the small map are drawn again.
  if (hasExplored) GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

/** How many fog cells a march explores in each direction. */
interface Sight {
  left: number;
  right: number;
  up: number;
  down: number;
}

/** Reads the setting "left:right:up:down", in which the numbers for left and up are negative. */
function sightOfMarches(): Sight {
  const [left, right, up, down] = TemplateReader.getGameConfig(Setting.CLOUD_LIFTED).split(':').map(Number);
  return { left: -left, right, up: -up, down };
}

/** The unexplored fog cells that a march sees from a point of the map. */
function foggyCellsAround({ x, y }: Point, sight: Sight): Point[] {
  const middle = fogCellAt(x, y);
  const lastCell = lastFogCell();
  const firstColumn = Math.max(middle.x - sight.left, 0);
  const lastColumn = Math.min(middle.x + sight.right, lastCell.x);
  const firstRow = Math.max(middle.y - sight.up, 0);
  const lastRow = Math.min(middle.y + sight.down, lastCell.y);
  const cells: Point[] = [];
  for (let row = firstRow; row <= lastRow; row++)
    for (let column = firstColumn; column <= lastColumn; column++)
      if (!isExplored(column, row)) cells.push({ x: column, y: row });
  return cells;
}

/** Removes the fog from an explored cell. `redraw`: whether the small map draws its fog again. */
export function showExplored(column: number, row: number, redraw = true): void {
  markCorners(column, row);
  smallMap()?.DispelUpData1(column, row, redraw);
}

/** Removes the fog from a range of explored cells on the small map. Nothing happens if `first` is below 0. */
export function showExploredRange(first: number, last: number, row: number, redraw: boolean): void {
  if (first >= 0) smallMap()?.DispelUpData2(first, last, row, redraw);
}

/** Whether a point of the displayed map is still in the fog. The treasure map has none. */
export function isInFog(x: number, y: number): boolean {
  if (!shownVariant()) return false;
  const cell = fogCellAt(x, y);
  return !isExplored(cell.x, cell.y);
}

export function clearFog(): void {
  exploredBits.length = 0;
  clearCorners();
}
