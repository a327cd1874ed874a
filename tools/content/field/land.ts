import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { heightAt } from './shores';
import { clouds, makeNoise, type Noise, smooth } from '../land/noise';
import { Terrain } from '../land/terrain';
import type { Spot } from '../land/lines';
import type { LandPlan } from '../land/LandPlan';

/** Pixels of the neighbouring land around each piece, which make the seam between two pieces invisible. */
const BORDER = 2;
const WEBP_QUALITY = 74;
/** Number of different opacities. The files would be twice as large with all 255. */
const OPACITIES = 32;

export interface LandPiece {
  path: string;
  left: number;
  top: number;
  side: number;
  /** Units of the plan per pixel. */
  step: number;
}

type Tint = readonly [red: number, green: number, blue: number, opacity: number];

const SHALLOW: Tint = [118, 168, 174, 1];
const DEEP: Tint = [76, 126, 146, 1];
const DRY: Tint = [206, 192, 122, 0.2];
const LUSH: Tint = [112, 144, 70, 0.26];
const WOOD: Tint = [112, 134, 72, 0.5];
const HILL: Tint = [176, 158, 98, 0.5];
const ROCK: Tint = [158, 138, 98, 0.8];

/** Light on slopes that face the north-west, and shade on the others. */
const LIGHT: Tint = [250, 232, 120, 0.3];
const SHADE: Tint = [38, 84, 52, 0.34];
/** Length and height, in units, of the gentle hills that only light and shade show. */
const HILLS: Spot = [300, 230];
/** Distance in units over which the slope of a hill is measured. */
const SLOPE_DISTANCE = 24;

/** Distance from the shore, in units, up to which the picture of the bank covers the water. */
const BANK = 3;
/** Water is at least this deep outside of this distance. */
const BANK_DEPTH = 0.016;

/** Whether a point is water that no bank covers. */
function isOpenWater(terrain: Terrain, x: number, y: number, height: number): boolean {
  if (height >= 0 || height < -BANK_DEPTH) return height < 0;
  const isLand = (dx: number, dy: number) => heightAt(terrain, x + dx, y + dy) >= 0;
  return !(isLand(BANK, 0) || isLand(-BANK, 0) || isLand(0, BANK) || isLand(0, -BANK));
}

/** The light or shade on the gentle hills of the open land. */
function lightAt(hills: Noise, x: number, y: number): Tint {
  const heightOfHill = (distance: number) => clouds(hills, (x + distance) / HILLS[0], (y + distance) / HILLS[1], 2);
  const slope = heightOfHill(SLOPE_DISTANCE) - heightOfHill(-SLOPE_DISTANCE);
  const [red, green, blue, opacity] = slope > 0 ? LIGHT : SHADE;
  return [red, green, blue, opacity * smooth(0.01, 0.12, Math.abs(slope))];
}

/** The colour of the ground at a point, with the opacity that it has above the picture of grass. */
function tintAt(terrain: Terrain, hills: Noise, x: number, y: number): Tint {
  const height = heightAt(terrain, x, y);
  if (isOpenWater(terrain, x, y, height)) return mix(SHALLOW, DEEP, smooth(0.02, 0.14, -height));
  const { moisture } = terrain.at(x, y);
  let tint = mix(DRY, LUSH, smooth(-0.3, 0.3, moisture));
  tint = mix(tint, WOOD, smooth(0.2, 0.36, terrain.woodDensityAt(x, y)) * smooth(0.02, 0.08, height));
  tint = mix(tint, HILL, smooth(0.22, 0.3, height));
  tint = mix(tint, ROCK, smooth(0.34, 0.42, height));
  return cover(tint, lightAt(hills, x, y));
}

/** The tint that looks like `upper` above `lower`. */
function cover(lower: Tint, upper: Tint): Tint {
  const opacity = 1 - (1 - lower[3]) * (1 - upper[3]);
  const [red, green, blue] = mix(lower, upper, opacity && upper[3] / opacity);
  return [red, green, blue, opacity];
}

const mix = (from: Tint, to: Tint, share: number): Tint =>
  share ? (from.map((value, i) => value + (to[i] - value) * share) as unknown as Tint) : from;

/** Paints water, mountains and woods of a square of the land, to be shown above the picture of grass. */
export async function paintLandPiece(
  out: string,
  { path, left, top, side, step }: LandPiece,
  plan: LandPlan,
): Promise<void> {
  const border = BORDER * step;
  const terrain = new Terrain(plan, left - border, top - border, side + 2 * border, side + 2 * border);
  const hills = makeNoise(plan.seed + 31);
  const pixels = terrain.width / step;
  const data = new Uint8ClampedArray(pixels * pixels * 4);
  for (let row = 0, p = 0; row < pixels; row++)
    for (let column = 0; column < pixels; column++, p += 4) {
      const [red, green, blue, opacity] = tintAt(
        terrain,
        hills,
        terrain.left + column * step,
        terrain.top + row * step,
      );
      data.set([red, green, blue, (255 / OPACITIES) * Math.round(opacity * OPACITIES)], p);
    }
  const canvas = createCanvas(pixels, pixels);
  canvas.getContext('2d').putImageData(new ImageData(data, pixels, pixels), 0, 0);
  writeWhole(join(out, path), await canvas.encode('webp', WEBP_QUALITY));
}
