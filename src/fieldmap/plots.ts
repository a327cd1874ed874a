import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { num } from '../core/num';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { AreaInfo, getMapResDataToXY } from './elements';
import { neighbours, type Point, cellOfText } from './grid';
import { type ManResClass } from './ManResClass';
import { hasPlot, plotsIn, type Rows, zoneValue } from './plotRows';
import { storeOf } from './shownMap';
import { homeOf } from './startAreas';
import { ElementType } from './rules';
import { AREA } from './elementTypes';

// A plot is a cell of the treasure map that a server has taken. Plots give influence points to the server. A permanent
// plot is stored as a bit in its row (`Rows`), a temporary one with the time at which it ends.
//
// `setOccupySpaceInfo` receives all plots when the player enters the map, and `UpDateOccupySpaceInfo` each later
// change. The other functions say who holds a plot, and whether the player can take it or give it up.
// `connectedPlots.ts` finds out what a server loses when it gives up plots.

type PlotRecord = Pick<
  Messages['ProtoQinHuangTreasure.OccupySpaceInfo'],
  'serverId' | 'forceTime' | 'occupySpaceInfoMap' | 'occupyTemporaryCoordinateInfoMap'
>;
/** End times of temporary plots in server milliseconds, by row and column. */
export type Temporary = Map<number, Map<number, number>>;

/** Permanent plots, by server. */
export const OccupySpaceInfoMap = new Map<number, Rows>();
/** Temporary plots, by server. */
export const OccupyTemporarySpaceInfoMap = new Map<number, Temporary>();
/** When the plots of a server have last changed, by server. */
export const OccupySpaceTimeMap = new Map<number, number>();
/** Cache of `countBits`: number of set bits, by the number that contains them. The same numbers occur in many rows. */
export const OccupiedNumMap = new Map<number, number>();

const ZONE_IDS = [5, 4, 3, 2, 1];
const HOME_MIDDLE_CELL = 5;

export const rowsOf = (server: number): Rows => OccupySpaceInfoMap.get(server) ?? new Map();
export const temporaryOf = (server: number): Temporary => OccupyTemporarySpaceInfoMap.get(server) ?? new Map();

export function countBits(word: number): number {
  const cachedCount = OccupiedNumMap.get(word);
  if (cachedCount !== undefined) return cachedCount;
  let count = 0;
  // `bits & (bits - 1)` removes the lowest set bit.
  for (let bits = word | 0; bits; bits &= bits - 1) count++;
  OccupiedNumMap.set(word, count);
  return count;
}

// Storing plots from the server

/**
 * Stores the plots of a server. The record contains whole rows of permanent plots as bits (see `Rows`), and the end
 * times of temporary plots by "column_row".
 */
function storePlots(record: PlotRecord): void {
  const { serverId: server } = record;
  OccupySpaceTimeMap.set(server, num(record.forceTime));
  const permanent = storeOf(OccupySpaceInfoMap, server, () => new Map());
  for (const [row, { x: columnBits }] of Object.entries(record.occupySpaceInfoMap))
    permanent.set(Number(row), [...columnBits]);
  const temporary = storeOf(OccupyTemporarySpaceInfoMap, server, () => new Map());
  for (const [cell, endTime] of Object.entries(record.occupyTemporaryCoordinateInfoMap)) {
    const { x, y } = cellOfText(cell, '_');
    storeOf(temporary, y, () => new Map()).set(x, num(endTime));
  }
}

const notifyPlotsChanged = (server: number): boolean =>
  GameEventManager.event(GameEventType.RMAP_OCCUPIED_UPDATA, [server]);

/**
 * Stores all records before notifying listeners. Otherwise the plots of a server whose record comes later would look
 * lost.
 */
export function setOccupySpaceInfo(records: readonly PlotRecord[]): void {
  for (const record of records) storePlots(record);
  for (const { serverId } of records) notifyPlotsChanged(serverId);
  if (!records.length) notifyPlotsChanged(-1);
}

/** Stores changed plots of a server. An end time of 0 means that a temporary plot has been removed. */
export function UpDateOccupySpaceInfo(record: PlotRecord): void {
  storePlots(record);
  const temporary = temporaryOf(record.serverId);
  for (const [cell, endTime] of Object.entries(record.occupyTemporaryCoordinateInfoMap)) {
    const { x, y } = cellOfText(cell, '_');
    if (num(endTime) <= 0) temporary.get(y)?.delete(x);
  }
  notifyPlotsChanged(record.serverId);
}

/** Removes the plots of all servers. */
export function clearPlots(): void {
  for (const store of [OccupySpaceInfoMap, OccupyTemporarySpaceInfoMap, OccupySpaceTimeMap]) store.clear();
  takenByPlayer = new Map();
}

// Owners of plots

const isHomeCell = (server: number, x: number, y: number): boolean => {
  const home = homeOf(server);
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

/** Plots that this player has taken himself, without those of other players of his server. */
let takenByPlayer: Rows = new Map();

export function setPlayerPlots(records: readonly Pick<PlotRecord, 'occupySpaceInfoMap'>[]): void {
  takenByPlayer = new Map(
    records.flatMap(({ occupySpaceInfoMap: rows }) => Object.entries(rows).map(([y, { x }]) => [Number(y), [...x]])),
  );
}

/** Whether the player can give up a plot: he has taken it himself, and his server still holds it. */
export const mayGiveUp = (x: number, y: number): boolean =>
  isPermissionAbandonOccupy() &&
  hasPlot(takenByPlayer, x, y) &&
  holdsPlot(CrossServerLogic.inst.getOwnServiceID(), x, y, CharData.time);

// Start areas of the servers (`home` in names)

/** The middle cell of a server's start area on the treasure map, or null if the server has none. */
export function getAreaByServiceID(server: number): ManResClass | null {
  return AreaInfo.get(0)?.get(`${homeOf(server)}${HOME_MIDDLE_CELL}`) ?? null;
}

/** Number of the start area that a server has on the map, from 1. It decides the server's flag, colour and pictures. */
export const getAreaIdByServiceID = (server: number): number => homeOf(server) % 10;

/** The ruin that covers a cell, or null. A ruin covers its own cell and the three cells above it. */
export function isOccupiedBoxByXY(x: number, y: number): ManResClass | null {
  const below = neighbours(x, y).filter((cell) => cell.y > y);
  return (
    [{ x, y }, ...below, { x, y: y + 2 }]
      .map((cell) => getMapResDataToXY(cell.x, cell.y, 0))
      .find((element) => element?.ResTM?.type === ElementType.RUIN) ?? null
  );
}
