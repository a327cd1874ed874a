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
import { cellKey, cellOfKey, neighbours, type Point } from './grid';
import { AREA, type ManResClass } from './ManResClass';
import { hasPlot, plotsIn, type Rows, setPlot, spread, zoneValue } from './plotRows';
import { storeOf } from './shownMap';
import { homeOf } from './startAreas';

type PlotRecord = Pick<
  Messages['ProtoQinHuangTreasure.OccupySpaceInfo'],
  'serverId' | 'forceTime' | 'occupySpaceInfoMap' | 'occupyTemporaryCoordinateInfoMap'
>;
/** Plots that end: by row and column, in server milliseconds. */
type Temporary = Map<number, Map<number, number>>;

/** What a walk over connected plots knows. */
export interface GiveUpOccupieClass {
  /** The plots that it has reached. */
  CurrOccupiedMap: Rows;
  OccupySpaceInfo: Rows;
  OccupyTemporarySpaceInfo: Temporary;
  currTime: number;
  ownServiceID: number;
  /** Cells that are being given up. */
  aOccupiedMap: ReadonlyMap<number, boolean>;
}

export const OccupySpaceInfoMap = new Map<number, Rows>();
export const OccupyTemporarySpaceInfoMap = new Map<number, Temporary>();
export const OccupySpaceTimeMap = new Map<number, number>();
/** How many bits a word holds, found once. */
export const OccupiedNumMap = new Map<number, number>();

const ZONES = [5, 4, 3, 2, 1];
const HOME_CENTRE = 5;
const BOX = 10;

export const rowsOf = (server: number): Rows => OccupySpaceInfoMap.get(server) ?? new Map();
const temporaryOf = (server: number): Temporary => OccupyTemporarySpaceInfoMap.get(server) ?? new Map();

export function bitsOf(word: number): number {
  const known = OccupiedNumMap.get(word);
  if (known !== undefined) return known;
  let count = 0;
  for (let rest = word | 0; rest; rest &= rest - 1) count++;
  OccupiedNumMap.set(word, count);
  return count;
}

// What the server says

function take(record: PlotRecord, ends: boolean): void {
  const { serverId: server } = record;
  OccupySpaceTimeMap.set(server, num(record.forceTime));
  const rows = storeOf(OccupySpaceInfoMap, server, () => new Map());
  const temporary = storeOf(OccupyTemporarySpaceInfoMap, server, () => new Map());
  for (const [y, { x }] of Object.entries(record.occupySpaceInfoMap)) rows.set(Number(y), [...x]);
  for (const [cell, time] of Object.entries(record.occupyTemporaryCoordinateInfoMap)) {
    const [x, y] = cell.split('_').map(Number);
    const columns = storeOf(temporary, y, () => new Map());
    if (ends && num(time) <= 0) columns.delete(x);
    else columns.set(x, num(time));
  }
}

const tell = (server: number): boolean => GameEventManager.event(GameEventType.RMAP_OCCUPIED_UPDATA, [server]);

/** Nobody is told before all are known: a land that has not come yet would look lost. */
export function setOccupySpaceInfo(records: readonly PlotRecord[]): void {
  for (const record of records) take(record, false);
  for (const { serverId } of records) tell(serverId);
  if (!records.length) tell(-1);
}

export function UpDateOccupySpaceInfo(record: PlotRecord): void {
  take(record, true);
  tell(record.serverId);
}

/** None is known any more. */
export function clearPlots(): void {
  for (const store of [OccupySpaceInfoMap, OccupyTemporarySpaceInfoMap, OccupySpaceTimeMap]) store.clear();
  takenByPlayer = new Map();
}

// Who holds what

const isHome = (server: number, x: number, y: number): boolean => {
  const home = homeOf(server);
  const element = home ? getMapResDataToXY(x, y, 0) : null;
  return element?.type === AREA && element.id === home;
};

/** A permanent plot. The cells of a server's home count as its own. */
export function isShowOccupy(rows: Rows | undefined, x: number, y: number, server = 0): boolean {
  return (!!rows && hasPlot(rows, x, y)) || (server > 0 && isHome(server, x, y));
}

export function isShowOccupyTemporary(
  temporary: Temporary | undefined,
  x: number,
  y: number,
  time = CharData.time,
): boolean {
  const end = temporary?.get(y)?.get(x);
  return end !== undefined && end / 1000 >= time;
}

const holds = (server: number, x: number, y: number, time: number): boolean =>
  isShowOccupy(OccupySpaceInfoMap.get(server), x, y, server) ||
  isShowOccupyTemporary(OccupyTemporarySpaceInfoMap.get(server), x, y, time);

export function getOccupiedServiceIDByXY(x: number, y: number, time = CharData.time): number {
  return [...OccupySpaceInfoMap.keys()].find((server) => holds(server, x, y, time)) ?? 0;
}

function* plotsOf(server: number): Generator<Point> {
  yield* plotsIn(rowsOf(server));
  for (const [y, columns] of temporaryOf(server))
    for (const [x, end] of columns) if (end / 1000 >= CharData.time) yield { x, y };
}

export function getServiceOccupiedNum(server: number): number {
  let count = 0;
  for (const words of rowsOf(server).values()) for (const word of words) if (word) count += bitsOf(word);
  for (const columns of temporaryOf(server).values())
    for (const end of columns.values()) if (end / 1000 >= CharData.time) count++;
  return count;
}

export function getServiceOccupiedForceValue(server: number): number {
  let value = 0;
  for (const { x, y } of plotsOf(server)) value += getResAreaCodeByXY(x, y);
  return value;
}

/** What a plot is worth. */
export function getResAreaCodeByXY(x: number, y: number): number {
  if (getMapResDataToXY(x, y, 0)?.type === AREA) return numberSetting(Setting.PLOT_OF_AREA);
  return zoneValue(
    x,
    y,
    ZONES.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.HLMAPRESAREA, id) ?? []),
  );
}

/** Land grows from its edge: a plot must touch one that the own server holds. */
export function IsCanOccupiedByXY(x: number, y: number, time = 0): boolean {
  const own = CrossServerLogic.inst.getOwnServiceID();
  const now = time > 0 ? time : CharData.time;
  return !holds(own, x, y, now) && neighbours(x, y).some((cell) => holds(own, cell.x, cell.y, now));
}

export const isPermissionAbandonOccupy = (): boolean => FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED);

/** The plots that the player has taken himself. */
let takenByPlayer: Rows = new Map();

export function setPlayerPlots(records: readonly Pick<PlotRecord, 'occupySpaceInfoMap'>[]): void {
  takenByPlayer = new Map(
    records.flatMap(({ occupySpaceInfoMap: rows }) => Object.entries(rows).map(([y, { x }]) => [Number(y), [...x]])),
  );
}

/** Only what he has taken himself, as long as his server still holds it. */
export const mayGiveUp = (x: number, y: number): boolean =>
  isPermissionAbandonOccupy() &&
  hasPlot(takenByPlayer, x, y) &&
  holds(CrossServerLogic.inst.getOwnServiceID(), x, y, CharData.time);

// Homes

/** The cell in the middle of a server's home. */
export function getAreaByServiceID(server: number): ManResClass | null {
  return AreaInfo.get(0)?.get(`${homeOf(server)}${HOME_CENTRE}`) ?? null;
}

/** The place of a server on the map, from 1: flag, colour and pictures follow it. */
export const getAreaIdByServiceID = (server: number): number => homeOf(server) % 10;

/** A box takes four cells: its own, and those that touch it from above. */
export function isOccupiedBoxByXY(x: number, y: number): ManResClass | null {
  const below = neighbours(x, y).filter((cell) => cell.y > y);
  return (
    [{ x, y }, ...below, { x, y: y + 2 }]
      .map((cell) => getMapResDataToXY(cell.x, cell.y, 0))
      .find((element) => element?.ResTM?.type === BOX) ?? null
  );
}
// Giving up

export const isCurrOccupied = hasPlot;
export const setOccupiedMapInfo = (x: number, y: number, rows: Rows): void => setPlot(rows, x, y, true);

/** All plots that hang together with a cell, except those that are being given up. */
export function setCurrOccupiedMap(x: number, y: number, context: GiveUpOccupieClass): Rows {
  const { CurrOccupiedMap: reached, ownServiceID: server, aOccupiedMap: givenUp, currTime } = context;
  return spread(
    { x, y },
    reached,
    (column, row) =>
      !givenUp.has(cellKey(column, row)) &&
      (isShowOccupy(context.OccupySpaceInfo, column, row, server) ||
        isShowOccupyTemporary(context.OccupyTemporarySpaceInfo, column, row, currTime)),
  );
}

/** What still hangs together with the home of a server without some cells, the home included. */
export function keptWithout(server: number, givenUp: ReadonlyMap<number, boolean>): Rows {
  const reached: Rows = new Map();
  const home = getAreaByServiceID(server)?.point;
  if (!home) return reached;
  setPlot(reached, home.x, home.y, true);
  return setCurrOccupiedMap(home.x, home.y, {
    CurrOccupiedMap: reached,
    OccupySpaceInfo: rowsOf(server),
    OccupyTemporarySpaceInfo: temporaryOf(server),
    currTime: CharData.time,
    ownServiceID: server,
    aOccupiedMap: givenUp,
  });
}

/** How many plots the own server loses with some: also those that hang on them. */
export function plotsLostWith(cells: readonly Point[]): number {
  const own = CrossServerLogic.inst.getOwnServiceID();
  const kept = keptWithout(own, new Map(cells.map(({ x, y }) => [cellKey(x, y), true])));
  return [...plotsOf(own)].filter(({ x, y }) => !hasPlot(kept, x, y)).length;
}

/** Plots that no longer hang together with the home of their server are lost with those that were given up. */
export function giveUpOccupy({
  serverId,
  coordinateInfo,
}: {
  serverId: number;
  coordinateInfo: readonly { X: number; Y: number }[];
}): void {
  const rows = rowsOf(serverId);
  const temporary = temporaryOf(serverId);
  const givenUp = new Map(coordinateInfo.map(({ X, Y }) => [cellKey(X, Y), true]));
  if (!getAreaByServiceID(serverId)) {
    for (const key of givenUp.keys()) forget(rows, temporary, cellOfKey(key));
    return;
  }
  const reached = keptWithout(serverId, givenUp);
  for (const { point } of AreaInfo.get(0)?.values() ?? [])
    if (hasPlot(reached, point.x, point.y)) setPlot(reached, point.x, point.y, false);
  for (const [y, columns] of temporary)
    for (const x of [...columns.keys()]) {
      const stays = isShowOccupyTemporary(temporary, x, y) && hasPlot(reached, x, y);
      if (stays) setPlot(reached, x, y, false);
      else columns.delete(x);
    }
  OccupySpaceInfoMap.set(serverId, reached);
}

function forget(rows: Rows, temporary: Temporary, { x, y }: Point): void {
  if (hasPlot(rows, x, y)) setPlot(rows, x, y, false);
  temporary.get(y)?.delete(x);
}
