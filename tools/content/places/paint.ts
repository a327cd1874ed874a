import { join } from 'node:path';
import { paint } from '../atlas';
import { writeWhole } from '../files';
import { drawPlace } from './drawPlace';
import { HEIGHT, WIDTH } from './stage';

/** Pictures are wider than the stage, for wide screens. Their middle is that of the stage. */
const PICTURE_WIDTH = 1624;
const SCALE = 1.2;
const QUALITY = 74;

/** Writes the background `name` of `PLACES`, such as "tavern", to the file `path` in the folder `out`. */
export async function paintPlace(out: string, path: string, name: string): Promise<void> {
  const left = (WIDTH - PICTURE_WIDTH) / 2;
  const picture = await paint(
    {
      name,
      width: PICTURE_WIDTH,
      height: HEIGHT,
      viewBox: `${left} 0 ${PICTURE_WIDTH} ${HEIGHT}`,
      body: drawPlace(name),
    },
    SCALE,
  );
  writeWhole(join(out, path), await picture.encode('webp', QUALITY));
}
