import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { drawingFor, knownPictures } from './pictureRules';
import { type Drawing, paint } from '../atlas';
import { writeWhole } from '../files';

const CACHE = '.cache/pictures.json';
const JPEG_QUALITY = 84;
const WEBP_QUALITY = 86;
const AT_ONCE = 6;

async function encode(drawing: Drawing, path: string): Promise<Buffer> {
  const picture = await paint(drawing, drawing.density ?? 1);
  if (path.endsWith('.png')) return picture.encode('png');
  return path.endsWith('.webp') ? picture.encode('webp', WEBP_QUALITY) : picture.encode('jpeg', JPEG_QUALITY);
}

/** Draws a picture that no table uses. Returns null when there is no rule for its path. */
export async function drawPicture(path: string): Promise<Buffer | null> {
  const drawing = drawingFor(path);
  return drawing && encode(drawing, path);
}

/** Draws all known pictures that have changed. Returns how many these are. */
export async function buildPictures(out: string): Promise<number> {
  const known: Record<string, string> = existsSync(CACHE) ? JSON.parse(readFileSync(CACHE, 'utf8')) : {};
  const next: Record<string, string> = {};
  /** The drawings to make, by their hash, each with all paths that show it. */
  const open = new Map<string, { drawing: Drawing; paths: string[] }>();
  let drawn = 0;
  for (const path of knownPictures()) {
    const drawing = drawingFor(path);
    if (!drawing) throw new Error(`${path}: tools/content/pictures has no rule for this picture`);
    next[path] = createHash('sha1')
      .update(`${drawing.width} ${drawing.height} ${drawing.density} ${drawing.body}`)
      .digest('base64');
    if (known[path] === next[path] && existsSync(join(out, path))) continue;
    drawn++;
    const same = next[path] + extname(path);
    if (open.has(same)) open.get(same)!.paths.push(path);
    else open.set(same, { drawing, paths: [path] });
  }
  const waiting = [...open.values()];
  await Promise.all(
    Array.from({ length: AT_ONCE }, async () => {
      for (let one = waiting.pop(); one; one = waiting.pop()) {
        const picture = await encode(one.drawing, one.paths[0]);
        for (const path of one.paths) {
          writeWhole(join(out, path), picture);
          known[path] = next[path];
        }
        // Saved after each picture, so that an interrupted build keeps the finished ones.
        writeWhole(CACHE, JSON.stringify(known));
      }
    }),
  );
  if (drawn) writeWhole(CACHE, JSON.stringify(next));
  return drawn;
}
