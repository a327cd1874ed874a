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
  /** Per row words of 32 columns, the lowest bit first: where the cloud is lifted. */
  CloudDispelData: [] as number[][],
  /** By row and column of corners, which of the four cells around them are lifted: upper left, lower left, upper right, lower right. */
  CloudDispelArray: null as number[][][] | null,
};

const WORD = 32;
const UPPER_LEFT = 0;
const LOWER_LEFT = 1;
const UPPER_RIGHT = 2;
const LOWER_RIGHT = 3;

/** The side of a cell of cloud, in map pixels: one pixel of the small map. */
export const MapCloudSize = 64;
/** The last column and row of clouds. */
export const CloudMaxSize = () => ({
  x: Math.ceil((field.columns * TILE_WIDTH) / MapCloudSize) - 1,
  y: Math.ceil((field.rows * TILE_HEIGHT) / 2 / MapCloudSize) - 1,
});

/** The small map of the king war draws the clouds too. */
const picture = () => ManageBasis.PanelManage.getPanelById(PanelManageIdx.HMAP_UPUI, false);

const isLifted = (column: number, row: number): boolean =>
  ((cloud.CloudDispelData[row]?.[Math.floor(column / WORD)] ?? 0) >>> (column % WORD)) % 2 === 1;

export function CloudDispelUpData({
  pointFogInfo,
}: Pick<Reply<'ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq'>, 'pointFogInfo'>): void {
  if (!shownVariant()) return;
  clearFog();
  picture()?.CloudMaskUpData();
  for (const { y, x } of pointFogInfo) {
    cloud.CloudDispelData[y] = [...x];
    let first = -1;
    for (let column = 0; column <= x.length * WORD; column++) {
      const lifted = column < x.length * WORD && isLifted(column, y);
      if (lifted) {
        addCloudDispel(column, y, false);
        if (first < 0) first = column;
      } else {
        SmallMapDispelUpData(first, column - 1, y, false);
        first = -1;
      }
    }
  }
  picture()?.ShowDispelGraphics();
  GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

/** Marches of the player's side lift the cloud around them, and whoever carries the grail. */
export function MarchingCloudDispelUpData(): void {
  const [left, right, top, bottom] = TemplateReader.getGameConfig(Setting.CLOUD_LIFTED).split(':').map(Number);
  const most = CloudMaxSize();
  let isChanged = false;
  for (const march of getMarchingMoveData()) {
    if (!march.IsSameLegionOrMy() && march.holyGrailId !== SysGameConfig.HEGEMONY_GRAIL) continue;
    const middle = cloudCell(march.CurrPos.x, march.CurrPos.y);
    for (let row = Math.max(middle.y + top, 0); row <= Math.min(middle.y + bottom, most.y); row++) {
      for (let column = Math.max(middle.x + left, 0); column <= Math.min(middle.x + right, most.x); column++) {
        if (isLifted(column, row)) continue;
        const words = (cloud.CloudDispelData[row] ??= new Array(Math.ceil((most.x + 1) / WORD)).fill(0));
        words[Math.floor(column / WORD)] |= 1 << (column % WORD);
        addCloudDispel(column, row);
        isChanged = true;
      }
    }
  }
  if (isChanged) GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
}

export function addCloudDispel(column: number, row: number, redraw = true): void {
  const most = CloudMaxSize();
  const corners = (cloud.CloudDispelArray ??= Array.from({ length: most.y + 2 }, () =>
    Array.from({ length: most.x + 2 }, () => [0, 0, 0, 0]),
  ));
  const x = Math.min(Math.max(column, 0), most.x);
  const y = Math.min(Math.max(row, 0), most.y);
  corners[y][x][LOWER_RIGHT] = 4;
  corners[y][x + 1][LOWER_LEFT] = 8;
  corners[y + 1][x][UPPER_RIGHT] = 1;
  corners[y + 1][x + 1][UPPER_LEFT] = 2;
  picture()?.DispelUpData1(column, row, redraw);
}

export function SmallMapDispelUpData(first: number, last: number, row: number, redraw: boolean): void {
  if (first >= 0) picture()?.DispelUpData2(first, last, row, redraw);
}

const cloudCell = (x: number, y: number) => ({ x: Math.round(x / MapCloudSize), y: Math.round(y / MapCloudSize) });

/** Whether a place of the king war lies in the cloud. */
export function getCloudDispelByPosXY(x: number, y: number): boolean {
  if (!shownVariant()) return false;
  const cell = cloudCell(x, y);
  return !isLifted(cell.x, cell.y);
}

export function clearFog(): void {
  cloud.CloudDispelData = [];
  cloud.CloudDispelArray = null;
}
