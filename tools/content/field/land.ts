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

/** How much a colour differs from the nearest mixture of the two colours of grass, from 0 to about 255. */
function distanceFromGrass(red: number, green: number, blue: number): number {
  const meadow = SUMMER.meadow;
  const grass = SUMMER.grass;
  const meadowToGrass = grass.map((value, i) => value - meadow[i]);
  const fromMeadow = [red - meadow[0], green - meadow[1], blue - meadow[2]];
  // Colours are points in space here. The mixtures form the line from `meadow` to `grass`.
  const alongLine =
    fromMeadow[0] * meadowToGrass[0] + fromMeadow[1] * meadowToGrass[1] + fromMeadow[2] * meadowToGrass[2];
  const squaredLength = meadowToGrass[0] ** 2 + meadowToGrass[1] ** 2 + meadowToGrass[2] ** 2;
  // Where the nearest mixture lies between `meadow` (0) and `grass` (1).
  const share = Math.min(1, Math.max(0, alongLine / squaredLength));
  return Math.hypot(
    fromMeadow[0] - meadowToGrass[0] * share,
    fromMeadow[1] - meadowToGrass[1] * share,
    fromMeadow[2] - meadowToGrass[2] * share,
  );
}

/** Blends each pixel with its neighbours, so that shores stay smooth when the picture is enlarged. */
function soften(data: Uint8ClampedArray, width: number, height: number): void {
  // First along the rows, then along the columns. A pixel has four bytes; the fourth, its opacity, stays.
  for (const [pixelOffset, pixels, lineOffset, lines] of [
    [4, width, width * 4, height],
    [width * 4, height, 4, width],
  ])
    for (let line = 0; line < lines; line++)
      for (let channel = 0; channel < 3; channel++) {
        // The neighbour before this pixel, as it was before blending.
        let before = data[line * lineOffset + channel];
        for (let pixel = 0, i = line * lineOffset + channel; pixel < pixels; pixel++, i += pixelOffset) {
          const unblended = data[i];
          data[i] = (before + 2 * unblended + (pixel + 1 < pixels ? data[i + pixelOffset] : unblended)) / 4;
          before = unblended;
        }
      }
}

/** Draws roads as three half transparent lines: a wide dark one, and two pale ones above it. */
function drawRoads(context: SKRSContext2D, roads: Spot[][]): void {
  context.lineCap = context.lineJoin = 'round';
  for (const [color, width] of [
    ['rgba(104, 74, 36, .25)', 19],
    ['rgba(205, 177, 122, .6)', 14],
    ['rgba(224, 202, 150, .7)', 8],
  ] as const) {
    context.strokeStyle = color;
    context.lineWidth = width;
    for (const road of roads) {
      context.beginPath();
      road.forEach(([x, y], i) => (i ? context.lineTo(x, y) : context.moveTo(x, y)));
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
  // The client blends the border of each piece with its neighbour, so that no seam is visible.
  const sideWithBorder = side + 2 * BORDER * step;
  const terrain = new Terrain(plan, left - BORDER * step, top - BORDER * step, sideWithBorder, sideWithBorder);
  const { width, height, data } = paintGround(terrain, BARE_LAND, step);
  soften(data, width, height);
  for (let i = 0; i < data.length; i += 4) {
    // 0 for grass, 1 for water, rocks and woods.
    const difference = smooth(14, 46, distanceFromGrass(data[i], data[i + 1], data[i + 2]));
    data[i + 3] = 255 * (LEAST_OPACITY + (1 - LEAST_OPACITY) * difference);
  }
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(data, width, height), 0, 0);
  context.scale(1 / step, 1 / step);
  context.translate(BORDER * step - left, BORDER * step - top);
  drawRoads(context, roads);
  writeWhole(join(out, path), await canvas.encode('webp', 78));
}
