import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { cellAt, cellCentre, cellKey, cellOfText, type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import { type NavFile, NavMesh } from '../../src/fieldmap/nav/NavMesh';
import { row, table } from '../core/tables';

// The land of the field maps: where marches can stand, the ways around obstacles, and where players may fight each
// other

/** Map numbers in requests and replies. */
export const TREASURE = 0;
export const KING_WAR = 1;
/** Map of the king war for the second group of legions. Its terrain is that of `KING_WAR`. */
export const SECOND_WAR = 2;
export const WAR_MAPS = [KING_WAR, SECOND_WAR] as const;

const folder = fileURLToPath(new URL('../../build/res/resouMap/', import.meta.url));

interface Land {
  mesh: NavMesh;
  blocked: ReadonlySet<number>;
  bridges: ReadonlySet<number>;
}

const lands = new Map<string, Land>();

/** The navigation data of a map. The content build writes it for the client, too. */
function landOf(map: number): Land {
  const name = map === TREASURE ? 'NavMeshData' : 'KNavMeshData';
  let land = lands.get(name);
  if (!land) {
    const path = `${folder}${name}.json`;
    if (!existsSync(path)) throw new Error(`${path} is missing: npm run content writes it`);
    const file = JSON.parse(readFileSync(path, 'utf8')) as NavFile;
    land = { mesh: new NavMesh(file), blocked: new Set(file.NoMoveNode), bridges: new Set(file.Bridges) };
    lands.set(name, land);
  }
  return land;
}

/** Whether marches and sites can stand on a cell: it is on the map and free of obstacles. */
export const canStand = ({ x, y }: Point, map = TREASURE): boolean =>
  x >= 0 && y >= 0 && (map || (x < TREASURE_MAP.columns && y < TREASURE_MAP.rows))
    ? !landOf(map).blocked.has(cellKey(x, y))
    : false;

export const isBridge = ({ x, y }: Point): boolean => landOf(TREASURE).bridges.has(cellKey(x, y));

/** Route around all obstacles, in whole pixels for clients. Null if there is none. */
export function wayTo(from: Point, to: Point, map = TREASURE): Point[] | null {
  const way = landOf(map).mesh.findPath(from, to);
  return way && way.map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }));
}

/** The central cell of a start area. */
export function placeOfArea(areaId: number, map = TREASURE): Point {
  const area = row(map ? 'HLMAPFACTIONKINGAREA' : 'HLMAPAREA', areaId);
  if (!area) throw new Error(`there is no start area ${areaId}`);
  return cellOfText(area.place);
}

export function centreOfArea(areaId: number, map = TREASURE): Point {
  const { x, y } = placeOfArea(areaId, map);
  return cellCentre(x, y);
}

/** Whether a cell is in an area of a map's table: "left:top:width:height". */
export function isInArea({ x, y }: Point, area: string): boolean {
  const [left, top, width, height] = area.split(':').map(Number);
  return x >= left && x <= left + width && y >= top && y <= top + height;
}

/** Whether fights between players are forbidden on a cell. */
export const isPeaceful = (cell: Point): boolean =>
  [...table('HLMAPAREA').values()].some(({ pvp, area }) => !pvp && isInArea(cell, area));

export const isPeacefulPixel = ({ x, y }: Point): boolean => isPeaceful(cellAt(x, y));

/** How many random cells `randomCell` tries. */
const TRIES = 40;

/** A random free cell of the treasure map where players may fight; the middle of the map if none was found. */
export function randomCell(isFree: (cell: Point) => boolean = () => true): Point {
  const { columns, rows } = TREASURE_MAP;
  for (let i = 0; i < TRIES; i++) {
    const cell = { x: Math.floor(Math.random() * columns), y: Math.floor(Math.random() * rows) };
    if (canStand(cell) && !isPeaceful(cell) && isFree(cell)) return cell;
  }
  return { x: Math.floor(columns / 2), y: Math.floor(rows / 2) };
}
