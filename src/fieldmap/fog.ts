import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { clamp } from '../engine/clamp';
import type { Reply } from '../proto/Proto';
import { type Point, TILE_HEIGHT, TILE_WIDTH } from './grid';
import { getMarchingMoveData } from './marchIndex';
import { field, shownVariant } from './shownMap';

// The maps of the king war are covered by fog, which hides what the player's side has not explored yet. The fog
// consists of square cells of 64 map pixels. They are not the cells on which the elements of the map stand.
//
// `CloudDispelUpData` receives the explored fog cells when the player enters the map. From then on,
// `MarchingCloudDispelUpData` explores the fog around moving marches. Both mark a cell by `addCloudDispel`. The map
// draws its fog again at the event `RMAP_CLOUD_DISPEL_UPDATA`, and the small map when one of its methods is called.

export const cloud = {
  /** Explored fog cells as bits, by row. Each number holds 32 columns, the first of them in its lowest bit. */
  CloudDispelData: [] as number[][],
  /**
   * Which of the four fog cells around a corner are explored, by row and column of the corner. Order of the cells:
   * upper left, lower left, upper right, lower right.
   */
  CloudDispelArray: null as number[][][] | null,
};

const BITS_PER_WORD = 32;
const NO_RANGE = -1;
/** Indices of the four cells around a corner in `CloudDispelArray`. */
const UPPER_LEFT = 0;
const LOWER_LEFT = 1;
const UPPER_RIGHT = 2;
const LOWER_RIGHT = 3;
/** Values of explored cells in `CloudDispelArray`, by these indices. The sum of a corner tells which are explored. */
const EXPLORED_VALUES = [2, 8, 1, 4];

/** Side of a fog cell in map pixels. */
export const MapCloudSize = 64;
/** Highest column (`x`) and highest row (`y`) of the fog cells. */
export const CloudMaxSize = () => ({
  x: Math.ceil((field.columns * TILE_WIDTH) / MapCloudSize) - 1,
  y: Math.ceil((field.rows * TILE_HEIGHT) / 2 / MapCloudSize) - 1,
});

/** The panel with the small map of the king war, which draws the fog too. */
const smallMap = () => ManageBasis.PanelManage.getPanelById(PanelManageIdx.HMAP_UPUI, false)?.map;

/** Whether the player's side has explored a fog cell. */
export const isExplored = (column: number, row: number): boolean =>
  ((cloud.CloudDispelData[row]?.[Math.floor(column / BITS_PER_WORD)] ?? 0) >>> (column % BITS_PER_WORD)) % 2 === 1;

/**
 * Replaces the explored fog cells by those that the server has sent. In each row of the reply, `x` contains the columns
 * as bits, like `CloudDispelData`.
 */
export function CloudDispelUpData({
  pointFogInfo,
}: Pick<Reply<'ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq'>, 'pointFogInfo'>): void {
  const isKingWar = shownVariant() > 0;
  if (!isKingWar) return;
  clearFog();
  // Lets the small map draw its fog again, even if no cell is explored.
  smallMap()?.CloudMaskUpData();
  for (const { y: row, x: words } of pointFogInfo) {
    cloud.CloudDispelData[row] = [...words];
    markExploredCells(row, words.length * BITS_PER_WORD);
  }
  smallMap()?.ShowDispelGraphics();
  GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

/**
 * Marks the explored cells of a row in `CloudDispelArray` and on the small map, which receives them as ranges of
 * columns. The small map draws its fog later, when all rows are marked.
 */
function markExploredCells(row: number, columns: number): void {
  const redraw = false;
  let rangeStart = NO_RANGE;
  for (let column = 0; column <= columns; column++) {
    // The column after the last one ends a range that reaches the edge of the row.
    if (column < columns && isExplored(column, row)) {
      addCloudDispel(column, row, redraw);
      if (rangeStart === NO_RANGE) rangeStart = column;
    } else {
      // Does nothing if no range has begun.
      SmallMapDispelUpData(rangeStart, column - 1, row, redraw);
      rangeStart = NO_RANGE;
    }
  }
}

/**
 * Explores the fog around moving marches of the player's side, and around the march that carries the grail, whichever
 * side it belongs to.
 */
export function MarchingCloudDispelUpData(): void {
  const sight = sightOfMarches();
  let hasExplored = false;
  for (const march of getMarchingMoveData()) {
    const carriesGrail = march.holyGrailId === SysGameConfig.HEGEMONY_GRAIL;
    const explores = march.IsSameLegionOrMy() || carriesGrail;
    if (explores && exploreAround(march.CurrPos, sight)) hasExplored = true;
  }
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

/** Explores the fog cells that a march sees from a point of the map. Returns whether any of them was unexplored. */
function exploreAround({ x, y }: Point, sight: Sight): boolean {
  const middle = cloudCell(x, y);
  const lastCell = CloudMaxSize();
  const firstColumn = Math.max(middle.x - sight.left, 0);
  const lastColumn = Math.min(middle.x + sight.right, lastCell.x);
  const firstRow = Math.max(middle.y - sight.up, 0);
  const lastRow = Math.min(middle.y + sight.down, lastCell.y);
  let hasExplored = false;
  for (let row = firstRow; row <= lastRow; row++)
    for (let column = firstColumn; column <= lastColumn; column++) {
      if (isExplored(column, row)) continue;
      setExplored(column, row);
      hasExplored = true;
    }
  return hasExplored;
}

/** Stores that a fog cell is explored. */
function setExplored(column: number, row: number): void {
  const words = (cloud.CloudDispelData[row] ??= new Array(Math.ceil((CloudMaxSize().x + 1) / BITS_PER_WORD)).fill(0));
  words[Math.floor(column / BITS_PER_WORD)] |= 1 << (column % BITS_PER_WORD);
  addCloudDispel(column, row);
}

/** Marks a fog cell as explored on the map and on the small map. `redraw`: whether the small map draws its fog again. */
export function addCloudDispel(column: number, row: number, redraw = true): void {
  const lastCell = CloudMaxSize();
  const corners = (cloud.CloudDispelArray ??= newCorners());
  const x = clamp(column, 0, lastCell.x);
  const y = clamp(row, 0, lastCell.y);
  const upperCorners = corners[y];
  const lowerCorners = corners[y + 1];
  // A corner stores on which of its sides explored cells are. This cell is at the lower right of its upper left corner.
  const markSide = (corner: number[], side: number) => (corner[side] = EXPLORED_VALUES[side]);
  markSide(upperCorners[x], LOWER_RIGHT);
  markSide(upperCorners[x + 1], LOWER_LEFT);
  markSide(lowerCorners[x], UPPER_RIGHT);
  markSide(lowerCorners[x + 1], UPPER_LEFT);

  smallMap()?.DispelUpData1(column, row, redraw);
}

/** The corners of all fog cells, in rows, without explored cells. */
function newCorners(): number[][][] {
  const { x: lastColumn, y: lastRow } = CloudMaxSize();
  return Array.from({ length: lastRow + 2 }, () => Array.from({ length: lastColumn + 2 }, () => [0, 0, 0, 0]));
}

/** Marks explored fog cells of a row on the small map, from column `first` to `last`. `first` can be `NO_RANGE`. */
export function SmallMapDispelUpData(first: number, last: number, row: number, redraw: boolean): void {
  if (first >= 0) smallMap()?.DispelUpData2(first, last, row, redraw);
}

const cloudCell = (x: number, y: number) => ({ x: Math.round(x / MapCloudSize), y: Math.round(y / MapCloudSize) });

/** Whether a point of a king war map is still in the fog. */
export function getCloudDispelByPosXY(x: number, y: number): boolean {
  if (!shownVariant()) return false;
  const cell = cloudCell(x, y);
  return !isExplored(cell.x, cell.y);
}

export function clearFog(): void {
  cloud.CloudDispelData = [];
  cloud.CloudDispelArray = null;
}
