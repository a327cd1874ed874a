import { join } from 'node:path';
import { paint } from '../atlas';
import { DEFS } from '../buildings/drawParts';
import { writeWhole } from '../files';

/** Factor by which the field map enlarges the pictures of groves and bridges. */
export const MAP_SCALE = 1.25;

/** Size in pixels of the picture of a grove, a mountain or a bridge. */
export interface Scenery {
  width: number;
  height: number;
}

/** Colours that weaken the contrast of the land, so that sites, teams and names on it stay easy to see. */
export const HAZE = { flat: 'rgba(166, 176, 100, .18)', upright: 'rgba(166, 176, 100, .08)' };

/** Paints a picture from the parts of a drawing. `haze` is one of the colours in `HAZE`. */
export async function paintScenery(
  out: string,
  path: string,
  { width, height }: Scenery,
  parts: string,
  haze: string,
): Promise<void> {
  const picture = await paint({ name: path, width, height, body: DEFS + parts }, 1);
  const context = picture.getContext('2d');
  context.globalCompositeOperation = 'source-atop';
  context.fillStyle = haze;
  context.fillRect(0, 0, width, height);
  writeWhole(join(out, path), await picture.encode('png'));
}
