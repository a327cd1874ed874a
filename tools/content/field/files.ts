import { join } from 'node:path';
import type { NavFile } from '../../../src/fieldmap/nav/NavMesh';
import { writeWhole } from '../files';
import type { Spot } from '../land/lines';
import { type Bridge, bridgesOf } from './bridges';
import { Lattice, SQUARE } from './lattice';
import { centreOf, type FieldPlan, TILE_HEIGHT, TILE_WIDTH, UNIT } from './plan';
import { Survey } from './survey';
import { tiledMap } from './tiled';

/** A square is closed when so much of it is water or mountain. */
const CLOSED = 0.18;
/** Pixels of land at both ends of a bridge that stay open. */
const LANDING = 420;

const text = (points: Spot[]) => points.map((point) => point.join(',')).join('|');

function latticeOf({ columns, rows, land }: FieldPlan, survey: Survey, bridges: Bridge[]): Lattice {
  const kept = new Set<string>();
  for (const { x, y, upright } of bridges)
    for (let by = -LANDING; by <= LANDING; by += SQUARE / 2)
      kept.add([upright ? x : x + by, upright ? y + by : y].map((value) => Math.floor(value / SQUARE)).join(','));
  const inPlace = (column: number, row: number) =>
    land.places!.some(
      ([x, y, room]) => Math.hypot(((column + 0.5) * SQUARE) / UNIT - x, ((row + 0.5) * SQUARE) / UNIT - y) < room,
    );
  return new Lattice(
    (columns * TILE_WIDTH) / SQUARE,
    (rows * TILE_HEIGHT) / 2 / SQUARE,
    (column, row) => survey.closed(column * SQUARE, row * SQUARE, SQUARE) > CLOSED,
    (column, row) => kept.has(`${column},${row}`) || inPlace(column, row),
  );
}

function navigation({ columns, rows }: FieldPlan, lattice: Lattice): NavFile {
  const NoMoveNode: number[] = [];
  for (let x = 0; x < columns; x++)
    for (let y = 0; y < rows; y++) if (!lattice.canStand(...centreOf(x, y))) NoMoveNode.push(x * 1000 + y);
  return {
    NoMoveNode,
    NoNavPolygonsPos: lattice.outlines().map(text),
    NavPolygonsInfo: lattice.ground().map(({ corners, shared }, i) => ({
      id: i + 1,
      posS: text(corners),
      neighborsIdS: [...shared.keys()].map((id) => id + 1).join(','),
      portalsPosS: [...shared.values()].map((edge) => edge.flat().join(',')).join('|'),
    })),
  };
}

/** Writes the map file and the navigation file of a field map. */
export function writeField(out: string, plan: FieldPlan, mapPath: string, navigationPath: string): void {
  const survey = new Survey(plan);
  const bridges = bridgesOf(plan.land);
  const lattice = latticeOf(plan, survey, bridges);
  writeWhole(join(out, mapPath), JSON.stringify(tiledMap(plan, survey)));
  writeWhole(join(out, navigationPath), JSON.stringify(navigation(plan, lattice)));
}
