import type { Work } from '../draw/keptDrawings';
import type { Piece } from './pictures';
import type { LandPlan } from './terrain';
import { worldPlan } from './worldMap';

const TILE = 512;
const TILES_IN_ROW = 29;

const painted = (plan: LandPlan, pieces: Piece[]): Work[] => pieces.map((piece) => ({ files: [piece.path], source: 'land/pictures.ts', name: 'paintPiece', args: [piece, plan] }));

function worldTiles({ width, height }: LandPlan): Piece[] {
  const [columns, rows] = [Math.ceil(width / TILE), Math.ceil(height / TILE)];
  return Array.from({ length: columns * rows }, (_, i) => {
    const [column, row] = [i % columns, Math.floor(i / columns)];
    return { path: `res/bg/worldMap/${row * TILES_IN_ROW + column}.webp`, left: column * TILE, top: row * TILE, width: TILE, height: TILE, scale: 1, quality: 72 };
  });
}

/** The painted land of all maps. */
export function landWorks(): Work[] {
  const world = worldPlan();
  return painted(world, worldTiles(world));
}
