import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { drawingFor, knownPictures } from './pictureRules';
import { type Drawing, paint } from '../atlas';
import { writeWhole } from '../files';

const CACHE = '.cache/pictures.json';
const JPEG_QUALITY = 84;
const WEBP_QUALITY = 86;
const PARALLEL_DRAWINGS = 6;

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
  const keptHashes: Record<string, string> = existsSync(CACHE) ? JSON.parse(readFileSync(CACHE, 'utf8')) : {};
  const currentHashes: Record<string, string> = {};
  /** The drawings to make, by their hash, each with all paths that show it. */
  const outdated = new Map<string, { drawing: Drawing; paths: string[] }>();
  let drawn = 0;
  for (const path of knownPictures()) {
    const drawing = drawingFor(path);
    if (!drawing) throw new Error(`${path}: no rule in tools/content/pictures draws this picture`);
    currentHashes[path] = createHash('sha1')
      .update(`${drawing.width} ${drawing.height} ${drawing.density} ${drawing.body}`)
      .digest('base64');
    if (keptHashes[path] === currentHashes[path] && existsSync(join(out, path))) continue;
    drawn++;
    const key = currentHashes[path] + extname(path);
    if (outdated.has(key)) outdated.get(key)!.paths.push(path);
    else outdated.set(key, { drawing, paths: [path] });
  }
  const waiting = [...outdated.values()];
  await Promise.all(
    Array.from({ length: PARALLEL_DRAWINGS }, async () => {
      for (let entry = waiting.pop(); entry; entry = waiting.pop()) {
        const picture = await encode(entry.drawing, entry.paths[0]);
        for (const path of entry.paths) {
          writeWhole(join(out, path), picture);
          keptHashes[path] = currentHashes[path];
        }
        // Saved after each picture, so that an interrupted build keeps the finished ones.
        writeWhole(CACHE, JSON.stringify(keptHashes));
      }
    }),
  );
  if (drawn) writeWhole(CACHE, JSON.stringify(currentHashes));
  return drawn;
}
