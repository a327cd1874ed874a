import { createCanvas, loadImage } from '@napi-rs/canvas';
import { join } from 'node:path';
import { type Drawing, rasterizeAside } from '../atlas';
import { writeWhole } from '../files';
import { drawCityPicture, drawHomeBuilding, type HomeBuilding } from './look';

const QUALITY = 86;

async function write(out: string, path: string, drawing: Drawing): Promise<void> {
  const png = await rasterizeAside(drawing, drawing.density ?? 1);
  if (path.endsWith('.png')) return writeWhole(join(out, path), png);
  const picture = await loadImage(png);
  const canvas = createCanvas(picture.width, picture.height);
  canvas.getContext('2d').drawImage(picture, 0, 0);
  writeWhole(join(out, path), await canvas.encode('webp', QUALITY));
}

export const paintBuilding = (
  out: string,
  path: string,
  kind: HomeBuilding,
  level: number,
  skin: number,
): Promise<void> => write(out, path, drawHomeBuilding(kind, level, skin));
export const paintCity = (out: string, path: string, stone: number, size: number, look: string): Promise<void> =>
  write(out, path, drawCityPicture(stone, size, look));
