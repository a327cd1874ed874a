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
const WEBP_QUALITY = 78;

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

/** Blends each value of a line with the values before and after it. They are `distance` bytes apart in `data`. */
function blendLine(data: Uint8ClampedArray, start: number, distance: number, count: number): void {
  const end = start + count * distance;
  let before = data[start];
  for (let i = start; i < end; i += distance) {
    const unblended = data[i];
    const after = i + distance < end ? data[i + distance] : unblended;
    data[i] = (before + 2 * unblended + after) / 4;
    before = unblended;
  }
}

/** Blends each pixel with its neighbours, so that shores stay smooth when the picture is enlarged. */
function soften(data: Uint8ClampedArray, width: number, height: number): void {
  const pixelBytes = 4;
  const rowBytes = pixelBytes * width;
  // The fourth byte of a pixel is its opacity, which stays.
  for (const color of [0, 1, 2]) {
    for (let row = 0; row < height; row++) blendLine(data, row * rowBytes + color, pixelBytes, width);
    for (let column = 0; column < width; column++) blendLine(data, column * pixelBytes + color, rowBytes, height);
  }
}

/** Makes grass half transparent, so that the picture of grass below the painting remains visible. */
function fadeGrass(data: Uint8ClampedArray): void {
  for (let i = 0; i < data.length; i += 4) {
    // 0 for grass, 1 for water, rocks and woods.
    const difference = smooth(14, 46, distanceFromGrass(data[i], data[i + 1], data[i + 2]));
    data[i + 3] = 255 * (LEAST_OPACITY + (1 - LEAST_OPACITY) * difference);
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

/** Paints water, mountains, woods and roads of a square of the land. */
export async function paintLandPiece(
  out: string,
  { path, left, top, side, step, roads }: LandPiece,
  plan: LandPlan,
): Promise<void> {
  const border = BORDER * step;
  const [paintedLeft, paintedTop, paintedSide] = [left - border, top - border, side + 2 * border];
  const terrain = new Terrain(plan, paintedLeft, paintedTop, paintedSide, paintedSide);
  const { width, height, data } = paintGround(terrain, BARE_LAND, step);
  soften(data, width, height);
  fadeGrass(data);
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(data, width, height), 0, 0);
  // The positions of roads are in units of the plan.
  context.scale(1 / step, 1 / step);
  context.translate(-paintedLeft, -paintedTop);
  drawRoads(context, roads);
  writeWhole(join(out, path), await canvas.encode('webp', WEBP_QUALITY));
}
