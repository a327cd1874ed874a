import { createCanvas, loadImage } from '@napi-rs/canvas';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { drawingFor, knownPictures } from './pictureRules';
import { type Drawing, rasterizeAside } from '../atlas';
import { writeWhole } from '../files';

const CACHE = '.cache/pictures.json';
const JPEG_QUALITY = 84;
const WEBP_QUALITY = 86;
const AT_ONCE = 6;

async function encode(drawing: Drawing, path: string): Promise<Buffer> {
  const png = await rasterizeAside(drawing, drawing.density ?? 1);
  if (path.endsWith('.png')) return png;
  const picture = await loadImage(png);
  const canvas = createCanvas(picture.width, picture.height);
  canvas.getContext('2d').drawImage(picture, 0, 0);
  return path.endsWith('.webp') ? canvas.encode('webp', WEBP_QUALITY) : canvas.encode('jpeg', JPEG_QUALITY);
}

/** A picture that no table asks for; null when there is no rule for its address. */
export async function drawPicture(path: string): Promise<Buffer | null> {
  const drawing = drawingFor(path);
  return drawing && encode(drawing, path);
}

/** Pictures outside the packages; answers how many were drawn anew. */
export async function buildPictures(out: string): Promise<number> {
  const known: Record<string, string> = existsSync(CACHE) ? JSON.parse(readFileSync(CACHE, 'utf8')) : {};
  const next: Record<string, string> = {};
  const open: [path: string, drawing: Drawing][] = [];
  for (const path of knownPictures()) {
    const drawing = drawingFor(path);
    if (!drawing) continue;
    next[path] = createHash('sha1')
      .update(`${drawing.width} ${drawing.height} ${drawing.density} ${drawing.body}`)
      .digest('base64');
    if (known[path] !== next[path] || !existsSync(join(out, path))) open.push([path, drawing]);
  }
  const drawn = open.length;
  await Promise.all(
    Array.from({ length: AT_ONCE }, async () => {
      for (let one = open.pop(); one; one = open.pop()) writeWhole(join(out, one[0]), await encode(one[1], one[0]));
    }),
  );
  if (drawn) writeWhole(CACHE, JSON.stringify(next));
  return drawn;
}
