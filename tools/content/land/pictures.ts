import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { type DecorOptions, drawDecor } from './decor';
import { paintGround } from './ground';
import { Terrain } from './terrain';
import type { LandPlan } from './LandPlan';
import { SEASONS } from './palettes';

/** A rectangle of a land and the picture file that shows it. `scale` is in pixels per unit of the map. */
export interface Piece {
  path: string;
  left: number;
  top: number;
  width: number;
  height: number;
  scale: number;
  quality: number;
  decor?: DecorOptions;
}

/**
 * Paints a tile of a map: the ground, and everything that stands on it. Each tile is drawn alone, but fits its
 * neighbours.
 */
export async function paintPiece(
  out: string,
  { path, left, top, width, height, scale, quality, decor }: Piece,
  plan: LandPlan,
): Promise<void> {
  const terrain = new Terrain(plan, left, top, width, height);
  const ground = paintGround(terrain, SEASONS[plan.season ?? 'summer'], 1 / scale);
  const canvas = createCanvas(ground.width, ground.height);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(ground.data, ground.width, ground.height), 0, 0);
  context.scale(scale, scale);
  context.translate(-left, -top);
  drawDecor(context, terrain, decor);
  writeWhole(
    join(out, path),
    await (path.endsWith('.webp') ? canvas.encode('webp', quality) : canvas.encode('jpeg', quality)),
  );
}
