import { join } from 'node:path';
import type { NavFile } from '../../../src/fieldmap/nav/NavMesh';
import { writeWhole } from '../files';
import type { Spot } from '../land/lines';
import { type Bridge, bridgesOf } from './bridges';
import { brooksOf } from './brooks';
import { countryside } from './countryside';
import { groundLines, roadLines } from './groundLines';
import { Lattice, SQUARE } from './lattice';
import { centreOf, type FieldPlan, TILE_HEIGHT, TILE_WIDTH, UNIT } from './plan';
import { MAP_SCALE } from './scenery';
import { Survey } from './survey';
import { tiledMap, woodsTileSet } from './tiled';
import { BRIDGES } from './bridgePictures';
import { type OpenRectangle, openRectangles } from './openRectangles';
import { cellNumber, groves } from './woods';
import { outlinesOf } from './outlines';

/** A square is blocked if water and mountains cover more than this share of it. */
const CLOSED_SHARE = 0.18;
/** Pixels of land that stay open at both ends of a bridge. */
const LANDING = 420;

/** Points in the format of the navigation file: "x,y|x,y". */
const pointsText = (points: Spot[]) => points.map((point) => point.join(',')).join('|');

/** The squares on bridges, and on the land at both of their ends, as "column,row". */
function squaresOnBridges(bridges: Bridge[]): Set<string> {
  const squares = new Set<string>();
  for (const { x, y, upright } of bridges)
    for (let shift = -LANDING; shift <= LANDING; shift += SQUARE / 2) {
      const pointOnRoad = upright ? [x, y + shift] : [x + shift, y];
      squares.add(pointOnRoad.map((value) => Math.floor(value / SQUARE)).join(','));
    }
  return squares;
}

/**
 * Divides a field map into blocked and open squares. Water and mountains block a square. Bridges with the land at both
 * ends, and the places of buildings, stay open.
 */
function latticeOf(plan: FieldPlan, survey: Survey, bridges: Bridge[]): Lattice {
  const bridgeSquares = squaresOnBridges(bridges);
  const isBlocked = (column: number, row: number) =>
    survey.closedShare(column * SQUARE, row * SQUARE, SQUARE) > CLOSED_SHARE;
  const staysOpen = (column: number, row: number) =>
    bridgeSquares.has(`${column},${row}`) || isAtPlace(plan, column, row);
  const { width, height } = sizeInPixels(plan);
  return new Lattice(width / SQUARE, height / SQUARE, isBlocked, staysOpen);
}

/** Whether a square belongs to the ground that stays free for a building. */
function isAtPlace({ land }: FieldPlan, column: number, row: number): boolean {
  // Places are planned in units.
  const middleInUnits = (square: number) => ((square + 0.5) * SQUARE) / UNIT;
  return land.places!.some(([x, y, radius]) => Math.hypot(middleInUnits(column) - x, middleInUnits(row) - y) < radius);
}

/** The size of a map. Its rows of tiles overlap: each begins half a tile below the one before it. */
const sizeInPixels = ({ columns, rows }: FieldPlan) => ({
  width: columns * TILE_WIDTH,
  height: (rows * TILE_HEIGHT) / 2,
});

function isOnBridge(bridge: Bridge, x: number, y: number): boolean {
  const { width, height } = BRIDGES[bridge.upright ? 'b1' : 'b2'];
  return Math.abs(x - bridge.x) * 2 < width * MAP_SCALE && Math.abs(y - bridge.y) * 2 < height * MAP_SCALE;
}

/**
 * An open rectangle in the format of the navigation file, in which ids begin at 1. The edges that it shares with its
 * neighbours are "x,y,x,y|x,y,x,y", in the order of the neighbours.
 */
const navigationPolygon = ({ corners, shared }: OpenRectangle, index: number) => ({
  id: index + 1,
  posS: pointsText(corners),
  neighborsIdS: [...shared.keys()].map((neighbour) => neighbour + 1).join(','),
  portalsPosS: [...shared.values()].map((edge) => edge.flat().join(',')).join('|'),
});

/**
 * The navigation file of a field map: cells on which nothing can stand, cells on bridges, the outlines of obstacles, and
 * the open rectangles through which teams find their way. `covered` holds the cells below trees and rocks.
 */
function navigationFile(
  { columns, rows }: FieldPlan,
  lattice: Lattice,
  covered: Set<number>,
  bridges: Bridge[],
): NavFile {
  const blockedCells: number[] = [];
  const bridgeCells: number[] = [];
  for (let x = 0; x < columns; x++)
    for (let y = 0; y < rows; y++) {
      const cell = cellNumber([x, y]);
      const centre = centreOf(x, y);
      if (covered.has(cell) || !lattice.canStand(...centre)) blockedCells.push(cell);
      else if (bridges.some((bridge) => isOnBridge(bridge, ...centre))) bridgeCells.push(cell);
    }
  return {
    NoMoveNode: blockedCells,
    Bridges: bridgeCells,
    NoNavPolygonsPos: outlinesOf(lattice).map(pointsText),
    NavPolygonsInfo: openRectangles(lattice).map(navigationPolygon),
  };
}

/**
 * Writes the map file and the navigation file of a field map. With `woodsPath`, the tile set of woods and rocks gets a
 * file of its own; otherwise the map file contains it.
 */
export function writeField(
  out: string,
  plan: FieldPlan,
  mapPath: string,
  navigationPath: string,
  woodsPath: string | null,
): void {
  const survey = new Survey(plan);
  const bridges = bridgesOf(plan.land);
  const lattice = latticeOf(plan, survey, bridges);
  const woods = groves(plan, survey, lattice);
  const roads = roadLines(plan);
  const brooks = brooksOf(plan, survey, roads);
  const ways = [...roads, ...brooks.brooks, ...brooks.footpaths];
  const openLand = { plan, survey, lattice, covered: woods.covered, bridges, ways };
  const country = countryside(openLand, brooks.ponds);
  const write = (path: string, content: object) => writeWhole(join(out, path), JSON.stringify(content));
  if (woodsPath) write(woodsPath, woodsTileSet());
  const containsTileSet = !woodsPath;
  write(mapPath, {
    ...tiledMap(plan, survey, bridges, country, woods.data, containsTileSet),
    lines: groundLines(plan, roads, brooks),
  });
  write(navigationPath, navigationFile(plan, lattice, woods.covered, bridges));
}
