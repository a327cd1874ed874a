/*
 * Turns drawings of home buildings and cities into picture files: a drawing is made first, then
 * rendered, encoded and written to its path below `out`.
 */
import { join } from 'node:path';
import { type Drawing, paint } from '../atlas';
import { writeWhole } from '../files';
import { drawCityPicture, drawHomeBuilding, type HomeBuilding } from './look';

/**
 * Counts for WebP only; PNG is encoded without it.
 */
const QUALITY = 86;

/** Writes a drawing as PNG or WebP, by the ending of `path`. */
async function writePicture(out: string, path: string, drawing: Drawing): Promise<void> {
  // Drawings from `look.ts` bring their own density of 2.
  const picture = await paint(drawing, drawing.density ?? 1);
  writeWhole(join(out, path), await (path.endsWith('.png') ? picture.encode('png') : picture.encode('webp', QUALITY)));
}

export const paintBuilding = (
  out: string,
  path: string,
  kind: HomeBuilding,
  level: number,
  skin: number,
): Promise<void> => writePicture(out, path, drawHomeBuilding(kind, level, skin));
export const paintCity = (out: string, path: string, stone: number, size: number, look: string): Promise<void> =>
  writePicture(out, path, drawCityPicture(stone, size, look));
