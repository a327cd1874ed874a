import { createCanvas } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { writeWhole } from '../files';
import { drawPeak } from '../land/peaks';
import type { Spot } from '../land/lines';
import { drawTree } from '../land/trees';
import type { Scenery } from './scenery';

// The pictures of mountains on the field map.

/** Scales of the peaks and of the firs at their feet in the pictures of mountains. */
const PEAK_SCALE = 2;
const FIR_SCALE = 1.7;

/** Peaks with firs at their feet. Both lists begin with the farthest ones, which the others cover. */
interface Mountains extends Scenery {
  peaks: [x: number, foot: number, size: number][];
  firs: Spot[];
}

/** Mountains by the names of their pictures. */
export const MOUNTAINS: Record<string, Mountains> = {
  c1: {
    width: 400,
    height: 330,
    peaks: [
      [110, 262, 1.05],
      [300, 268, 0.95],
      [205, 296, 1.5],
    ],
    firs: [
      [66, 280],
      [92, 292],
      [336, 284],
    ],
  },
  c2: {
    width: 400,
    height: 300,
    peaks: [
      [260, 258, 1.35],
      [140, 270, 1.1],
    ],
    firs: [
      [236, 274],
      [318, 268],
      [342, 278],
    ],
  },
  c3: {
    width: 300,
    height: 270,
    peaks: [
      [172, 232, 0.8],
      [130, 244, 1.05],
    ],
    firs: [[226, 246]],
  },
};

/** Paints the mountains `name` of `MOUNTAINS`. */
export async function paintMountains(out: string, path: string, name: string): Promise<void> {
  const { width, height, peaks, firs } = MOUNTAINS[name];
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const random = seeded(Number(name.slice(1)) * 31);
  context.save();
  context.scale(PEAK_SCALE, PEAK_SCALE);
  for (const [x, foot, size] of peaks) drawPeak(context, x / PEAK_SCALE, foot / PEAK_SCALE, size, 'summer', random);
  context.restore();
  for (const [x, y] of firs) drawTree(context, x, y, FIR_SCALE, random(), true);
  writeWhole(join(out, path), await canvas.encode('png'));
}
