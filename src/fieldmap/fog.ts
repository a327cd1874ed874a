import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { TILE_HEIGHT, TILE_WIDTH } from './grid';
import { getMarchingMoveData } from './marchIndex';
import { field, shownVariant } from './shownMap';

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
const UPPER_LEFT = 0;
const LOWER_LEFT = 1;
const UPPER_RIGHT = 2;
const LOWER_RIGHT = 3;

/** Side of a fog cell in map pixels. */
export const MapCloudSize = 64;
/** Highest column (`x`) and highest row (`y`) of the fog cells. */
export const CloudMaxSize = () => ({
  x: Math.ceil((field.columns * TILE_WIDTH) / MapCloudSize) - 1,
  y: Math.ceil((field.rows * TILE_HEIGHT) / 2 / MapCloudSize) - 1,
});

/** The panel with the small map of the king war, which draws the fog too. */
const smallMap = () => ManageBasis.PanelManage.getPanelById(PanelManageIdx.HMAP_UPUI, false);

const isExplored = (column: number, row: number): boolean =>
  ((cloud.CloudDispelData[row]?.[Math.floor(column / BITS_PER_WORD)] ?? 0) >>> (column % BITS_PER_WORD)) % 2 === 1;

export function CloudDispelUpData({
  pointFogInfo,
}: Pick<Reply<'ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq'>, 'pointFogInfo'>): void {
  if (!shownVariant()) return;
  clearFog();
  smallMap()?.CloudMaskUpData();
  for (const { y, x } of pointFogInfo) {
    cloud.CloudDispelData[y] = [...x];
    let first = -1;
    for (let column = 0; column <= x.length * BITS_PER_WORD; column++) {
      const explored = column < x.length * BITS_PER_WORD && isExplored(column, y);
      if (explored) {
        addCloudDispel(column, y, false);
        if (first < 0) first = column;
      } else {
        SmallMapDispelUpData(first, column - 1, y, false);
        first = -1;
      }
    }
  }
  smallMap()?.ShowDispelGraphics();
  GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

/**
 * Explores the fog around moving marches of the player's side, and around the march that carries the grail, whichever
 * side it belongs to.
 */
export function MarchingCloudDispelUpData(): void {
  const [left, right, top, bottom] = TemplateReader.getGameConfig(Setting.CLOUD_LIFTED).split(':').map(Number);
  const last = CloudMaxSize();
  let isChanged = false;
  for (const march of getMarchingMoveData()) {
    if (!march.IsSameLegionOrMy() && march.holyGrailId !== SysGameConfig.HEGEMONY_GRAIL) continue;
    const middle = cloudCell(march.CurrPos.x, march.CurrPos.y);
    for (let row = Math.max(middle.y + top, 0); row <= Math.min(middle.y + bottom, last.y); row++) {
      for (let column = Math.max(middle.x + left, 0); column <= Math.min(middle.x + right, last.x); column++) {
        if (isExplored(column, row)) continue;
        const words = (cloud.CloudDispelData[row] ??= new Array(Math.ceil((last.x + 1) / BITS_PER_WORD)).fill(0));
        words[Math.floor(column / BITS_PER_WORD)] |= 1 << (column % BITS_PER_WORD);
        addCloudDispel(column, row);
        isChanged = true;
      }
    }
  }
  if (isChanged) GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

export function addCloudDispel(column: number, row: number, redraw = true): void {
  const last = CloudMaxSize();
  const corners = (cloud.CloudDispelArray ??= Array.from({ length: last.y + 2 }, () =>
    Array.from({ length: last.x + 2 }, () => [0, 0, 0, 0]),
  ));
  const x = Math.min(Math.max(column, 0), last.x);
  const y = Math.min(Math.max(row, 0), last.y);
  corners[y][x][LOWER_RIGHT] = 4;
  corners[y][x + 1][LOWER_LEFT] = 8;
  corners[y + 1][x][UPPER_RIGHT] = 1;
  corners[y + 1][x + 1][UPPER_LEFT] = 2;
  smallMap()?.DispelUpData1(column, row, redraw);
}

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
