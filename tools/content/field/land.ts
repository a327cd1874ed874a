import { createCanvas, ImageData, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { BARE_LAND, paintGround, SUMMER } from '../land/ground';
import type { Spot } from '../land/lines';
import { smooth } from '../land/noise';
import { type LandPlan, Terrain } from '../land/terrain';

/**
 * Smallest opacity of the painted land, which plain grass has. So the blades in the picture of grass below the painting
 * remain visible.
 */
const LEAST_OPACITY = 0.42;

/** Pixels of the neighbouring land around each piece. Blending them with the neighbour makes the seam invisible. */
const BORDER = 2;

export interface LandPiece {
  path: string;
  left: number;
  top: number;
  side: number;
  /** Units of the plan per pixel. */
  step: number;
  roads: Spot[][];
}

/** Distance of a colour from the colours of grass. */
function distanceFromGrass(red: number, green: number, blue: number): number {
  const from = SUMMER.meadow;
  const to = SUMMER.grass;
  const way = to.map((value, i) => value - from[i]);
  const off = [red - from[0], green - from[1], blue - from[2]];
  const share = Math.min(
    1,
    Math.max(0, (off[0] * way[0] + off[1] * way[1] + off[2] * way[2]) / (way[0] ** 2 + way[1] ** 2 + way[2] ** 2)),
  );
  return Math.hypot(off[0] - way[0] * share, off[1] - way[1] * share, off[2] - way[2] * share);
}

/** Blends each pixel with its neighbours, so that shores stay smooth when the picture is enlarged. */
function soften(data: Uint8ClampedArray, width: number, height: number): void {
  for (const [step, count, next, lines] of [
    [4, width, width * 4, height],
    [width * 4, height, 4, width],
  ])
    for (let line = 0; line < lines; line++)
      for (let channel = 0; channel < 3; channel++) {
        let before = data[line * next + channel];
        for (let k = 0, i = line * next + channel; k < count; k++, i += step) {
          const here = data[i];
          data[i] = (before + 2 * here + (k + 1 < count ? data[i + step] : here)) / 4;
          before = here;
        }
      }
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

/**
 * Paints water, mountains, woods and roads of a square of the land. Grass stays half transparent, above the picture of
 * grass.
 */
export async function paintLandPiece(
  out: string,
  { path, left, top, side, step, roads }: LandPiece,
  plan: LandPlan,
): Promise<void> {
  const wide = side + 2 * BORDER * step;
  const terrain = new Terrain(plan, left - BORDER * step, top - BORDER * step, wide, wide);
  const { width, height, data } = paintGround(terrain, BARE_LAND, step);
  soften(data, width, height);
  for (let i = 0; i < data.length; i += 4)
    data[i + 3] =
      255 *
      (LEAST_OPACITY + (1 - LEAST_OPACITY) * smooth(14, 46, distanceFromGrass(data[i], data[i + 1], data[i + 2])));
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(data, width, height), 0, 0);
  context.scale(1 / step, 1 / step);
  context.translate(BORDER * step - left, BORDER * step - top);
  drawRoads(context, roads);
  writeWhole(join(out, path), await canvas.encode('webp', 78));
}
