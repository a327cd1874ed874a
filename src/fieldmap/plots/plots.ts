import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { neighbours, type Point } from '../grid';
import { hasPlot, plotsIn, type Rows, zoneValue, countBits } from './plotRows';
import { startAreaIdOf } from '../startAreas/startAreas';
import { AREA } from '../elements/elementTypes';
import { getMapResDataToXY } from '../elements/elementStore';
import {
  OccupySpaceInfoMap,
  OccupyTemporarySpaceInfoMap,
  type Temporary,
  rowsOf,
  takenByPlayer,
  temporaryOf,
} from './plotStore';

// A plot is a cell of the treasure map that a server has taken. Plots give influence points to the server. Some are
// permanent, others end after a while.
//
// The functions here say who holds a plot, what the plots of a server are worth, and whether the player can take a plot
// or give it up. `plotStore.ts` receives the plots from the server. `connectedPlots.ts` finds out what a server loses
// when it gives up plots.

const ZONE_IDS = [5, 4, 3, 2, 1];

const isHomeCell = (server: number, x: number, y: number): boolean => {
  const home = startAreaIdOf(server);
  const element = home ? getMapResDataToXY(x, y, 0) : null;
  return element?.type === AREA && element.id === home;
};

/** Whether a server holds a permanent plot. The cells of the server's start area count as its plots. */
export function isShowOccupy(rows: Rows | undefined, x: number, y: number, server = 0): boolean {
  return (!!rows && hasPlot(rows, x, y)) || (server > 0 && isHomeCell(server, x, y));
}

/** Whether a plot is one of the `temporary` plots, and its time is not over at `time` (server seconds). */
export function isShowOccupyTemporary(
  temporary: Temporary | undefined,
  x: number,
  y: number,
  time = CharData.time,
): boolean {
  const end = temporary?.get(y)?.get(x);
  return end !== undefined && end / 1000 >= time;
}

const holdsPlot = (server: number, x: number, y: number, time: number): boolean =>
  isShowOccupy(OccupySpaceInfoMap.get(server), x, y, server) ||
  isShowOccupyTemporary(OccupyTemporarySpaceInfoMap.get(server), x, y, time);

export function getOccupiedServiceIDByXY(x: number, y: number, time = CharData.time): number {
  return [...OccupySpaceInfoMap.keys()].find((server) => holdsPlot(server, x, y, time)) ?? 0;
}

/** All plots that a server holds now. */
export function* plotsOf(server: number): Generator<Point> {
  yield* plotsIn(rowsOf(server));
  for (const [y, columns] of temporaryOf(server))
    for (const [x, end] of columns) if (end / 1000 >= CharData.time) yield { x, y };
}

export function getServiceOccupiedNum(server: number): number {
  let count = 0;
  for (const words of rowsOf(server).values()) for (const word of words) if (word) count += countBits(word);
  for (const columns of temporaryOf(server).values())
    for (const end of columns.values()) if (end / 1000 >= CharData.time) count++;
  return count;
}

export function getServiceOccupiedForceValue(server: number): number {
  let value = 0;
  for (const { x, y } of plotsOf(server)) value += getResAreaCodeByXY(x, y);
  return value;
}

/** Influence points that a plot gives to the server that holds it. */
export function getResAreaCodeByXY(x: number, y: number): number {
  if (getMapResDataToXY(x, y, 0)?.type === AREA) return numberSetting(Setting.PLOT_OF_AREA);
  return zoneValue(
    x,
    y,
    ZONE_IDS.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.HLMAPRESAREA, id) ?? []),
  );
}

/**
 * Whether the player's server can take a plot: it must touch a plot that the server already holds. `time`: in server
 * seconds; 0 for now.
 */
export function IsCanOccupiedByXY(x: number, y: number, time = 0): boolean {
  const ownServer = CrossServerLogic.inst.getOwnServiceID();
  const now = time > 0 ? time : CharData.time;
  const isOwn = (cell: Point) => holdsPlot(ownServer, cell.x, cell.y, now);
  return !isOwn({ x, y }) && neighbours(x, y).some(isOwn);
}

export const isPermissionAbandonOccupy = (): boolean => FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED);

/** Whether the player can give up a plot: he has taken it himself, and his server still holds it. */
export const mayGiveUp = (x: number, y: number): boolean =>
  isPermissionAbandonOccupy() &&
  hasPlot(takenByPlayer, x, y) &&
  holdsPlot(CrossServerLogic.inst.getOwnServiceID(), x, y, CharData.time);
