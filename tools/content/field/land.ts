import { createCanvas, ImageData, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { paintGround, SUMMER } from '../land/ground';
import type { Spot } from '../land/lines';
import { smooth } from '../land/noise';
import { type LandPlan, Terrain } from '../land/terrain';

/** How much of the painting covers even grass, whose picture lies below with every blade. */
const LEAST = 0.42;

export interface LandPiece {
  path: string;
  left: number;
  top: number;
  side: number;
  /** Units of the plan for each pixel. */
  step: number;
}

/** How far a colour is from those of grass. */
function strangeness(red: number, green: number, blue: number): number {
  const [from, to] = [SUMMER.meadow, SUMMER.grass];
  const way = to.map((value, i) => value - from[i]);
  const off = [red - from[0], green - from[1], blue - from[2]];
  const share = Math.min(
    1,
    Math.max(0, (off[0] * way[0] + off[1] * way[1] + off[2] * way[2]) / (way[0] ** 2 + way[1] ** 2 + way[2] ** 2)),
  );
  return Math.hypot(off[0] - way[0] * share, off[1] - way[1] * share, off[2] - way[2] * share);
}

function drawRoads(context: SKRSContext2D, roads: Spot[][]): void {
  context.lineCap = context.lineJoin = 'round';
  for (const [color, width] of [
    ['rgba(104, 74, 36, .25)', 19],
    ['rgba(205, 177, 122, .6)', 14],
    ['rgba(224, 202, 150, .7)', 8],
  ] as const) {
    context.strokeStyle = color;
    context.lineWidth = width;
    for (const way of roads) {
      context.beginPath();
      way.forEach(([x, y], i) => (i ? context.lineTo(x, y) : context.moveTo(x, y)));
      context.stroke();
    }
  }
}

/** Water, mountains, woods and roads of a square of the land; the grass below shines through. */
export async function paintLandPiece(
  out: string,
  { path, left, top, side, step }: LandPiece,
  plan: LandPlan,
): Promise<void> {
  const terrain = new Terrain(plan, left, top, side, side);
  const { width, height, data } = paintGround(terrain, SUMMER, step);
  for (let i = 0; i < data.length; i += 4)
    data[i + 3] = 255 * (LEAST + (1 - LEAST) * smooth(14, 46, strangeness(data[i], data[i + 1], data[i + 2])));
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(data, width, height), 0, 0);
  context.scale(1 / step, 1 / step);
  context.translate(-left, -top);
  drawRoads(context, terrain.roads);
  writeWhole(join(out, path), await canvas.encode('webp', 78));
}
