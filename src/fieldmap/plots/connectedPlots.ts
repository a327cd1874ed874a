import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { cellKey, type Point } from '../grid';
import { addConnected, hasPlot, type Rows, setPlot } from './plotRows';
import { isShowOccupy, isShowOccupyTemporary, plotsOf } from './plots';
import { TREASURE_VARIANT } from '../shownMap';
import { AreaInfo } from '../elements/elementStore';
import { OccupySpaceInfoMap, type Temporary, rowsOf, temporaryOf } from './plotStore';
import { getAreaByServiceID } from '../startAreas/startAreas';

// What a server loses when it gives up plots. All plots of a server must be connected to its start area: those that are cut
// off are lost too.

/** Input and result of the search for connected plots. */
export interface GiveUpOccupieClass {
  /** The plots reached so far. */
  CurrOccupiedMap: Rows;
  OccupySpaceInfo: Rows;
  OccupyTemporarySpaceInfo: Temporary;
  currTime: number;
  ownServiceID: number;
  /** Cells that are being given up, by `cellKey`. */
  aOccupiedMap: CellKeys;
}
/** Keys of cells, as a set or as the keys of a map. */
type CellKeys = Pick<ReadonlySet<number>, 'has'>;

export const isCurrOccupied = hasPlot;
export const setOccupiedMapInfo = (x: number, y: number, rows: Rows): void => setPlot(rows, x, y, true);

/**
 * Finds all plots of a server that are connected to a cell, except those that are being given up. Adds them to
 * `CurrOccupiedMap`.
 */
export function setCurrOccupiedMap(x: number, y: number, context: GiveUpOccupieClass): Rows {
  const { OccupySpaceInfo: rows, OccupyTemporarySpaceInfo: temporary, ownServiceID: server, currTime } = context;
  const { CurrOccupiedMap: reached, aOccupiedMap: givenUp } = context;
  const isKept = (column: number, row: number) =>
    !givenUp.has(cellKey(column, row)) &&
    (isShowOccupy(rows, column, row, server) || isShowOccupyTemporary(temporary, column, row, currTime));
  return addConnected({ x, y }, reached, isKept);
}

/**
 * The plots that a server keeps if the cells in `givenUp` are given up: its start area, and all plots that stay
 * connected to it.
 */
export function plotsKeptWithout(server: number, givenUp: CellKeys): Rows {
  const keptPlots: Rows = new Map();
  const startArea = getAreaByServiceID(server)?.point;
  if (!startArea) return keptPlots;
  setPlot(keptPlots, startArea.x, startArea.y, true);
  return setCurrOccupiedMap(startArea.x, startArea.y, {
    CurrOccupiedMap: keptPlots,
    OccupySpaceInfo: rowsOf(server),
    OccupyTemporarySpaceInfo: temporaryOf(server),
    currTime: CharData.time,
    ownServiceID: server,
    aOccupiedMap: givenUp,
  });
}

/**
 * Number of plots that the player's server loses when it gives up some cells, including plots that are then cut off
 * from its start area.
 */
export function plotsLostWith(cells: readonly Point[]): number {
  const ownServer = CrossServerLogic.inst.getOwnServiceID();
  const kept = plotsKeptWithout(ownServer, new Set(cells.map(({ x, y }) => cellKey(x, y))));
  return [...plotsOf(ownServer)].filter(({ x, y }) => !hasPlot(kept, x, y)).length;
}

/**
 * Removes plots that a server has given up, or whose time is over. The server also loses plots that are no longer connected
 * to its start area.
 */
export function giveUpOccupy({
  serverId,
  coordinateInfo,
}: {
  serverId: number;
  coordinateInfo: readonly { X: number; Y: number }[];
}): void {
  const isStartAreaKnown = !!getAreaByServiceID(serverId);
  if (isStartAreaKnown) {
    removeWithUnconnected(serverId, new Set(coordinateInfo.map(({ X, Y }) => cellKey(X, Y))));
    return;
  }
  // Without a start area, the connections cannot be checked: remove only the given plots.
  const permanentPlots = rowsOf(serverId);
  const temporaryPlots = temporaryOf(serverId);
  for (const { X, Y } of coordinateInfo) {
    if (hasPlot(permanentPlots, X, Y)) setPlot(permanentPlots, X, Y, false);
    temporaryPlots.get(Y)?.delete(X);
  }
}

/** Removes the plots in `givenUp`, and those that have lost their connection to the server's start area. */
function removeWithUnconnected(server: number, givenUp: CellKeys): void {
  const keptPlots = plotsKeptWithout(server, givenUp);
  // `OccupySpaceInfoMap` has only the permanent plots, so start areas and temporary plots are taken out of `keptPlots`.
  for (const { point } of AreaInfo.get(TREASURE_VARIANT)?.values() ?? [])
    if (hasPlot(keptPlots, point.x, point.y)) setPlot(keptPlots, point.x, point.y, false);
  takeOutTemporary(keptPlots, temporaryOf(server));
  OccupySpaceInfoMap.set(server, keptPlots);
}

/** Takes the temporary plots out of `keptPlots`, and deletes those that the server has lost from `temporary`. */
function takeOutTemporary(keptPlots: Rows, temporary: Temporary): void {
  for (const [y, endTimes] of temporary)
    for (const x of [...endTimes.keys()]) {
      const isTimeOver = !isShowOccupyTemporary(temporary, x, y);
      const isLost = isTimeOver || !hasPlot(keptPlots, x, y);
      if (isLost) endTimes.delete(x);
      else setPlot(keptPlots, x, y, false);
    }
}
