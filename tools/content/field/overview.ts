import { createCanvas, ImageData } from '@napi-rs/canvas';
import { join } from 'node:path';
import { writeWhole } from '../files';
import { paintGround } from '../land/ground';
import type { Spot } from '../land/lines';
import { Terrain } from '../land/terrain';
import { BARE_LAND } from '../land/palettes';
import type { LandPlan } from '../land/LandPlan';

/** Height of the picture in pixels. */
const HEIGHT = 640;

/** Paints a whole field map as one small picture, with roads wide enough to be seen. */
export async function paintOverview(out: string, path: string, plan: LandPlan, roads: Spot[][]): Promise<void> {
  // Units of the plan per pixel.
  const step = Math.ceil(plan.height / HEIGHT);
  const terrain = new Terrain(plan, 0, 0, plan.width, plan.height);
  const { width, height, data } = paintGround(terrain, BARE_LAND, step);
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.putImageData(new ImageData(data, width, height), 0, 0);
  context.scale(1 / step, 1 / step);
  context.lineCap = context.lineJoin = 'round';
  context.strokeStyle = 'rgba(224, 202, 150, .8)';
  context.lineWidth = 2 * step;
  for (const road of roads) {
    context.beginPath();
    road.forEach(([x, y], i) => (i ? context.lineTo(x, y) : context.moveTo(x, y)));
    context.stroke();
  }
  writeWhole(join(out, path), await canvas.encode('jpeg', 86));
}
