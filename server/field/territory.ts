/*
 * Keeps the plots that each realm holds as rows of bits in the world slice `plots`, and changes
 * them when marches take plots or players give them up. `occupy` checks `canTake`, cuts the plot
 * from its former holder, then sets it for the new realm. `giveUp` cuts plots as well. Both send
 * the realm's rows to watching players after the change. Home cells count as a realm's land but
 * are worked out from its area, not saved as plots.
 */
import { areaCells, cellKey, cellOfKey, neighbours, type Point } from '../../src/fieldmap/grid';
import { hasPlot, plotsIn, type Rows, setPlot, spread } from '../../src/fieldmap/plotRows';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/proto/gen/messages';
import type { GameServer } from '../GameServer';
import { placeOfArea, TREASURE } from './land';
import { isWatching } from './marches';
import { homeOf, REALMS } from './realms';

interface Territory {
  /** Words of 32 columns by row. */
  rows: Record<string, number[]>;
  /** Who took a plot, by cell. */
  takers: Record<string, number>;
  changed: number;
}

type WirePlots = Init<Messages['ProtoQinHuangTreasure.OccupySpaceInfo']>;

const all = (server: GameServer) => server.world.slice('plots', () => ({}) as Record<string, Territory>);

/**
 * The first call for a realm saves an empty territory, so even a mere query can add an entry to
 * the slice.
 */
const territoryOf = (server: GameServer, realm: number): Territory =>
  (all(server)[realm] ??= { rows: {}, takers: {}, changed: 0 });

const rowsOf = ({ rows }: Territory): Rows => new Map(Object.entries(rows).map(([y, words]) => [Number(y), words]));

/** Cells of a home belong to its realm, but are no plots. */
function isOf(server: GameServer, realm: number, { x, y }: Point): boolean {
  return (
    hasPlot(rowsOf(territoryOf(server, realm)), x, y) ||
    areaCells(placeOfArea(homeOf(realm))).some((cell) => cell.x === x && cell.y === y)
  );
}

/**
 * Returns 0 for land without a holder, which `occupy` treats as nothing to cut.
 */
export const holderOfPlot = (server: GameServer, cell: Point): number =>
  REALMS.find((realm) => isOf(server, realm, cell)) ?? 0;

/** Somewhere in a realm. */
export function someCellOf(server: GameServer, realm: number, random: () => number): Point {
  // `random` must stay below 1. With 9 home cells and 3 plots, 0.5 picks index 6, still a home
  // cell.
  const cells = [...areaCells(placeOfArea(homeOf(realm))), ...plotsIn(rowsOf(territoryOf(server, realm)))];
  return cells[Math.floor(random() * cells.length)];
}

/** Land grows from its edge. */
export function canTake(server: GameServer, realm: number, cell: Point): boolean {
  // Home cells count as neighbours, so a realm without plots can begin right beside its home.
  return !isOf(server, realm, cell) && neighbours(cell.x, cell.y).some((next) => isOf(server, realm, next));
}

/**
 * `rows` may be a selection, as in `plotsTakenBy`, but `forceTime` is that of the whole territory.
 */
export function plotsOf(server: GameServer, realm: number, rows = territoryOf(server, realm).rows): WirePlots {
  return {
    serverId: realm,
    forceTime: Math.round(territoryOf(server, realm).changed * 1000),
    occupySpaceInfoMap: Object.fromEntries(Object.entries(rows).map(([y, x]) => [y, { x }])),
  };
}

/** Who took the plots of a realm, once for each. */
export const takersIn = (server: GameServer, realm: number): number[] =>
  Object.values(territoryOf(server, realm).takers);

/** Plots that one player has taken. */
export function plotsTakenBy(server: GameServer, realm: number, uid: number): WirePlots {
  const rows: Rows = new Map();
  for (const [key, taker] of Object.entries(territoryOf(server, realm).takers)) {
    const { x, y } = cellOfKey(Number(key));
    if (taker === uid) setPlot(rows, x, y, true);
  }
  return plotsOf(server, realm, Object.fromEntries(rows));
}

/** Leaves of a territory what hangs together with its home, without some plots. */
function cut(server: GameServer, realm: number, lost: ReadonlySet<number>): void {
  const territory = territoryOf(server, realm);
  const own = rowsOf(territory);
  const home = areaCells(placeOfArea(homeOf(realm)));
  const isHome = new Set(home.map(({ x, y }) => cellKey(x, y)));
  // Spreads from a home cell over home and remaining plots. If plots A, B and C form a chain from
  // home, losing A drops B and C too. Home cells must be let through, because `own` lacks them.
  const reached = spread(home[4], new Map(), (x, y) => {
    const key = cellKey(x, y);
    return !lost.has(key) && (isHome.has(key) || hasPlot(own, x, y));
  });
  // The spread also marked home cells, which must not be saved as plots.
  for (const { x, y } of home) setPlot(reached, x, y, false);
  // Rows that are empty now are told as such.
  territory.rows = Object.fromEntries([...own.keys()].map((y) => [y, reached.get(y) ?? [0]]));
  for (const key of Object.keys(territory.takers)) {
    const { x, y } = cellOfKey(Number(key));
    if (!hasPlot(reached, x, y)) delete territory.takers[key];
  }
  territory.changed = server.now;
}

function tell(server: GameServer, realm: number): void {
  const watching = [...server.everyone].filter(({ player }) => isWatching(player, TREASURE));
  server.tell(watching, 'ProtoQinHuangTreasure_TreasureUpdateOccupySpaceReq', plotsOf(server, realm));
}

interface Taker {
  target: Point;
  leader: { server: number; uid: number };
}

/** The plot under a march becomes its realm's; false when it cannot. */
export function occupy(server: GameServer, { target, leader }: Taker): boolean {
  const { server: realm, uid } = leader;
  if (!canTake(server, realm, target)) return false;
  const before = holderOfPlot(server, target);
  const key = cellKey(target.x, target.y);
  if (before) {
    // A holder without a plot here owns the cell as part of its home, which cannot be taken.
    if (!hasPlot(rowsOf(territoryOf(server, before)), target.x, target.y)) return false;
    cut(server, before, new Set([key]));
    tell(server, before);
  }
  const territory = territoryOf(server, realm);
  const rows = rowsOf(territory);
  setPlot(rows, target.x, target.y, true);
  // `rowsOf` builds a new Map, so a row added there reaches the territory only through this
  // assignment.
  Object.assign(territory, { rows: Object.fromEntries(rows), changed: server.now });
  territory.takers[key] = uid;
  tell(server, realm);
  return true;
}

/** A player gives up plots that he has taken himself. */
export function giveUp(server: GameServer, realm: number, uid: number, cells: readonly Point[]): boolean {
  const keys = cells.map(({ x, y }) => cellKey(x, y));
  const { takers } = territoryOf(server, realm);
  // One cell that the player has not taken refuses the whole list, as does an empty list. Plots of
  // other players can still go, if only these cells linked them to home.
  if (!keys.length || !keys.every((key) => takers[key] === uid)) return false;
  cut(server, realm, new Set(keys));
  tell(server, realm);
  return true;
}
