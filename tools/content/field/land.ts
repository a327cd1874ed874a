import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { heightAt } from './shores';
import { smooth } from '../land/noise';
import { Terrain } from '../land/terrain';
import type { LandPlan } from '../land/LandPlan';

/** Pixels of the neighbouring land around each piece, which make the seam between two pieces invisible. */
const BORDER = 2;
const WEBP_QUALITY = 78;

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

/** The colour of the ground at a point, with the opacity that it has above the picture of grass. */
function tintAt(terrain: Terrain, x: number, y: number): Tint {
  const height = heightAt(terrain, x, y);
  if (isOpenWater(terrain, x, y, height)) return mix(SHALLOW, DEEP, smooth(0.02, 0.14, -height));
  const { moisture } = terrain.at(x, y);
  let tint = mix(DRY, LUSH, smooth(-0.3, 0.3, moisture));
  tint = mix(tint, WOOD, smooth(0.2, 0.36, terrain.woodDensityAt(x, y)) * smooth(0.02, 0.08, height));
  tint = mix(tint, HILL, smooth(0.22, 0.3, height));
  return mix(tint, ROCK, smooth(0.34, 0.42, height));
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
  const pixels = terrain.width / step;
  const data = new Uint8ClampedArray(pixels * pixels * 4);
  for (let row = 0, p = 0; row < pixels; row++)
    for (let column = 0; column < pixels; column++, p += 4) {
      const [red, green, blue, opacity] = tintAt(terrain, terrain.left + column * step, terrain.top + row * step);
      data.set([red, green, blue, 255 * opacity], p);
    }
  const canvas = createCanvas(pixels, pixels);
  canvas.getContext('2d').putImageData(new ImageData(data, pixels, pixels), 0, 0);
  writeWhole(join(out, path), await canvas.encode('webp', WEBP_QUALITY));
}
