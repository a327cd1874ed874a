import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { drawingFor, knownPictures } from './pictureRules';
import { type Drawing, paint } from '../atlas';
import { hashFolders, writeWhole } from '../files';

const CACHE = '.cache/pictures.json';
const JPEG_QUALITY = 84;
const WEBP_QUALITY = 86;
const PARALLEL_DRAWINGS = 6;

/** The picture as a file of the type that its path names. */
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

const reliefCode = hashFolders(['tools/content/relief']);

function hashOf({ width, height, density, body, behind = '', relief }: Drawing): string {
  const light = relief ? JSON.stringify(relief) + reliefCode : '';
  return createHash('sha1').update(`${width} ${height} ${density} ${body}${behind}${light}`).digest('base64');
}

/** A drawing with all paths that show it. */
interface OutdatedDrawing {
  drawing: Drawing;
  paths: string[];
}

/** Draws and writes pictures, several at the same time. Calls `onWritten` after each drawing. */
async function writeAll(waiting: OutdatedDrawing[], out: string, onWritten: (paths: string[]) => void): Promise<void> {
  const writeNext = async () => {
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const picture = await encode(next.drawing, next.paths[0]);
      for (const path of next.paths) writeWhole(join(out, path), picture);
      onWritten(next.paths);
    }
  };
  await Promise.all(Array.from({ length: PARALLEL_DRAWINGS }, writeNext));
}

/** Hashes of drawings, by the paths of the pictures that show them. */
type Hashes = Record<string, string>;

/** Returns the present hashes of these pictures, and the drawings of those that are missing or have changed. */
function findOutdated(
  pictures: string[],
  out: string,
  keptHashes: Hashes,
): { currentHashes: Hashes; outdated: OutdatedDrawing[] } {
  const currentHashes: Hashes = {};
  /** Outdated drawings, by hash of the drawing and type of the file. */
  const outdated = new Map<string, OutdatedDrawing>();
  for (const path of pictures) {
    const drawing = drawingFor(path);
    if (!drawing) throw new Error(`${path}: no rule in tools/content/pictures draws this picture`);
    currentHashes[path] = hashOf(drawing);
    const isCurrent = keptHashes[path] === currentHashes[path] && existsSync(join(out, path));
    if (isCurrent) continue;
    // Several paths may show the same drawing, which is then rendered only once.
    const key = currentHashes[path] + extname(path);
    if (outdated.has(key)) outdated.get(key)!.paths.push(path);
    else outdated.set(key, { drawing, paths: [path] });
  }
  return { currentHashes, outdated: [...outdated.values()] };
}

/** Draws all known pictures that have changed, except for those in `drawnElsewhere`. Returns how many these are. */
export async function buildPictures(out: string, drawnElsewhere: Set<string>): Promise<number> {
  const keptHashes: Hashes = existsSync(CACHE) ? JSON.parse(readFileSync(CACHE, 'utf8')) : {};
  const pictures = knownPictures().filter((path) => !drawnElsewhere.has(path));
  const { currentHashes, outdated } = findOutdated(pictures, out, keptHashes);
  const outdatedPictures = outdated.flatMap(({ paths }) => paths).length;
  // `writeAll` removes the drawings from `outdated`.
  await writeAll(outdated, out, (paths) => {
    for (const path of paths) keptHashes[path] = currentHashes[path];
    // Saved after each picture, so that an interrupted build keeps the finished ones.
    writeWhole(CACHE, JSON.stringify(keptHashes));
  });
  // `keptHashes` still has pictures that are no longer known.
  if (outdatedPictures) writeWhole(CACHE, JSON.stringify(currentHashes));
  return outdatedPictures;
}
