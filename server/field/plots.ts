import { areaCells, cellKey, cellOfKey, neighbours, type Point } from '../../src/fieldmap/grid';
import { hasPlot, plotsIn, type Rows, setPlot, addConnected } from '../../src/fieldmap/plots/plotRows';
import { HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import type { GameServer } from '../core/GameServer';
import { multiplyRewards } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { canStand, placeOfArea } from './land';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { FLAG } from './siteDrops';
import { sendPlots, sendTakenPlots } from './plotRecords';
import { rowsOf, territoryOf, plotRowsOf, noTerritories } from './territories';

// Plots: the cells of the treasure map that each realm (server) owns. A realm grows from its home, cell by cell: a team
// takes a plot beside those of its realm (`occupy`). When a realm loses a plot, it also loses all others that are then
// cut off from its home (`removePlots`). Plots conquered from another realm are held only for a time.
//
// The land of a realm (`isLandOf`) is its plots (`hasPlot`) and its start area: the cells around its home, which it did
// not have to take and cannot lose.
//
// `territories` stores for each realm its plots (`rows`), the players who have taken them (`takers`), and the end of
// conquered ones (`until`).

// Taking plots

/** The part of a march that `occupy` needs. */
interface Taker {
  target: Point;
  leader: { server: number; uid: number };
}

/** Gives the plot under a march to the march's realm. Returns false if the realm cannot take it. */
export function occupy(server: GameServer, march: Taker): boolean {
  const { target, leader } = march;
  const { server: realm, uid } = leader;
  if (!canTake(server, realm, target)) return false;
  const lastOwner = REALMS.find((other) => isLandOf(server, other, target)) ?? 0;
  const isConquest = lastOwner > 0;
  if (isConquest) {
    const isInStartArea = !hasPlot(plotRowsOf(server, lastOwner), target.x, target.y);
    if (isInStartArea) return false;
    removePlots(server, lastOwner, new Set([cellKey(target.x, target.y)]));
  }
  addPlot(server, march, isConquest);
  sendPlots(server, realm);
  sendTakenPlots(server, realm, new Set([uid]));
  return true;
}

/** Seconds for which a plot that was taken from another realm is held. */
const SECONDS_OF_CONQUEST = 12 * HOUR;

/** Adds a plot to a realm. If it was conquered from another realm, it becomes free after `SECONDS_OF_CONQUEST`. */
function addPlot(server: GameServer, { target: { x, y }, leader }: Taker, isConquest: boolean): void {
  const territory = territoryOf(server, leader.server);
  const rows = rowsOf(territory);
  setPlot(rows, x, y, true);
  territory.rows = Object.fromEntries(rows);
  territory.changed = server.now;
  const key = cellKey(x, y);
  territory.takers[key] = leader.uid;
  if (isConquest) (territory.until ??= {})[key] = server.now + SECONDS_OF_CONQUEST;
}

// Losing plots

/** Gives up plots of a player. Returns false if he has not taken all of them himself. */
export function giveUpPlots(server: GameServer, realm: number, uid: number, cells: readonly Point[]): boolean {
  const keys = cells.map(({ x, y }) => cellKey(x, y));
  const { takers } = territoryOf(server, realm);
  if (!keys.length || !keys.every((key) => takers[key] === uid)) return false;
  removePlots(server, realm, new Set(keys));
  return true;
}

/** Frees conquered plots whose time is over. */
export function freeExpiredPlots(server: GameServer): void {
  for (const [realm, { until = {} }] of Object.entries(server.world.look('plots', noTerritories))) {
    const over = Object.keys(until).filter((key) => until[key] <= server.now);
    if (over.length) removePlots(server, Number(realm), new Set(over.map(Number)));
  }
}

/** Frees all plots of all realms. */
export function clearPlots(server: GameServer): void {
  for (const realm of REALMS) {
    const plots = [...plotsIn(plotRowsOf(server, realm))];
    removePlots(server, realm, new Set(plots.map(({ x, y }) => cellKey(x, y))));
  }
}

/**
 * Takes plots (map cells that it owns) from a realm, together with all plots that are then no longer connected to its
 * home. Sends the change to clients.
 */
function removePlots(server: GameServer, realm: number, lost: ReadonlySet<number>): void {
  const territory = territoryOf(server, realm);
  const rowsBefore = rowsOf(territory);
  const rowsLeft = plotsLeft(realm, rowsBefore, lost);
  // Rows that are now empty are sent as well, because clients do not change rows that are missing.
  territory.rows = Object.fromEntries([...rowsBefore.keys()].map((y) => [y, rowsLeft.get(y) ?? [0]]));
  const { takers: takerByPlot, until: endByConqueredPlot = {} } = territory;
  const lostTakers = Object.values(deleteLost(takerByPlot, rowsLeft));
  const lostConqueredPlots = Object.keys(deleteLost(endByConqueredPlot, rowsLeft));
  territory.changed = server.now;
  sendPlots(server, realm, lostConqueredPlots);
  sendTakenPlots(server, realm, new Set(lostTakers));
}

/** The plots that a realm keeps when it loses those in `lost`: only those that are still connected to its home. */
function plotsLeft(realm: number, rows: Rows, lost: ReadonlySet<number>): Rows {
  const homeCentre = placeOfArea(homeOf(realm));
  const homeCells = areaCells(homeCentre);
  const homeKeys = new Set(homeCells.map(({ x, y }) => cellKey(x, y)));
  const isKept = (x: number, y: number) => {
    const key = cellKey(x, y);
    return !lost.has(key) && (homeKeys.has(key) || hasPlot(rows, x, y));
  };
  const connected = addConnected(homeCentre, new Map(), isKept);
  // The cells of the start area connect the plots, but are no plots themselves.
  for (const { x, y } of homeCells) setPlot(connected, x, y, false);
  return connected;
}

/**
 * Deletes the values of all plots that are not in `rowsLeft`. Returns what it has deleted. The keys are those of cells.
 */
function deleteLost(valuesOfPlots: Record<string, number>, rowsLeft: Rows): Record<string, number> {
  const lost = Object.entries(valuesOfPlots).filter(([key]) => {
    const { x, y } = cellOfKey(Number(key));
    return !hasPlot(rowsLeft, x, y);
  });
  for (const [key] of lost) delete valuesOfPlots[key];
  return Object.fromEntries(lost);
}

// What realms own and can take

/** A realm can only take cells next to its own. */
export function canTake(server: GameServer, realm: number, cell: Point): boolean {
  return !isLandOf(server, realm, cell) && neighbours(cell.x, cell.y).some((next) => isLandOf(server, realm, next));
}

/** The flags that a player pays for a plot. */
export const plotFlags = (): string => multiplyRewards(FLAG, numberSetting(Setting.FLAGS_PER_PLOT));

/** Whether a cell is a plot of the realm or part of its start area. */
function isLandOf(server: GameServer, realm: number, { x, y }: Point): boolean {
  return (
    hasPlot(plotRowsOf(server, realm), x, y) ||
    areaCells(placeOfArea(homeOf(realm))).some((cell) => cell.x === x && cell.y === y)
  );
}

/** A random cell of a realm's land. */
export function someCellOf(server: GameServer, realm: number, random: () => number): Point {
  const cells = [...areaCells(placeOfArea(homeOf(realm))), ...plotsIn(plotRowsOf(server, realm))];
  return cells[Math.floor(random() * cells.length)];
}

/** Uids of the players who have taken the plots of a realm, one for each plot. */
export const takersIn = (server: GameServer, realm: number): number[] =>
  Object.values(territoryOf(server, realm).takers);

/** Share of all plots within reach that these realms hold. */
export function landTaken(server: GameServer, realms: readonly number[] = REALMS): number {
  const plots = realms.flatMap((realm) => [...plotsIn(plotRowsOf(server, realm))]);
  if (!plots.length) return 0;
  return plots.filter(({ x, y }) => hasPlot(reachableLand(), x, y)).length / [...plotsIn(reachableLand())].length;
}

let land: Rows | undefined;

/** All cells that can be reached from this server's home, and so could become plots. */
const reachableLand = (): Rows =>
  (land ??= addConnected(placeOfArea(homeOf(OWN_REALM)), new Map(), (x, y) => canStand({ x, y })));
