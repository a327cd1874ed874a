import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { join } from 'node:path';
import { drawFortress } from '../buildings/fortress';
import { drawSiegeWorks, drawWarCamp } from '../buildings/warCamp';
import { writeWhole } from '../files';
import { drawOnField, SCALE } from '../land/fieldDrawing';
import type { Spot } from '../land/lines';

// The two ends of a city war: the attackers' camp and the city. The scene shows each of them in the colour of its side, so they
// are pictures of their own. Positions are in units of the battlefield.

/** Colours of the sides: the player's own one is blue. */
export type SideColor = 'blue' | 'red';
/** The same colours, as the drawings of buildings name them. */
const OWNERS = { blue: 'own', red: 'enemy' };
const QUALITY = 84;

const CAMP_AREA = { left: 0, top: 100, width: 1140, height: 620 };
const CAMPS = [
  { x: 116, y: 248, scale: 1.05 },
  { x: 92, y: 428, scale: 1.1 },
  { x: 124, y: 606, scale: 1.15 },
];
/** Catapults between the roads. The last two are near the middle, where players see them beside the front. */
const CATAPULTS: Spot[] = [
  [330, 340],
  [430, 514],
  [1056, 340],
  [1012, 514],
];

const CITY_AREA = { left: 1840, top: 90, width: 510, height: 640 };
const CITY_PLACE: Spot = [2102, 425];
const CITY_SCALE = 1.28;

/** Paints a part of the battlefield on a transparent ground. `draw` uses the positions of the whole field. */
async function paintArea(
  path: string,
  { left, top, width, height }: typeof CITY_AREA,
  draw: (context: SKRSContext2D) => Promise<void>,
): Promise<void> {
  const canvas = createCanvas(Math.ceil(width * SCALE), Math.ceil(height * SCALE));
  const context = canvas.getContext('2d');
  context.scale(SCALE, SCALE);
  context.translate(-left, -top);
  await draw(context);
  // The evening light of the field: lower parts are in a warm shade.
  const shade = context.createLinearGradient(0, top, 0, top + height);
  shade.addColorStop(0, 'rgba(74, 40, 60, 0)');
  shade.addColorStop(1, 'rgba(74, 40, 60, .22)');
  context.globalCompositeOperation = 'source-atop';
  context.fillStyle = shade;
  context.fillRect(left, top, width, height);
  writeWhole(path, await canvas.encode('webp', QUALITY));
}

export const paintCamp = (out: string, path: string, color: SideColor): Promise<void> =>
  paintArea(join(out, path), CAMP_AREA, async (context) => {
    const camp = drawWarCamp(OWNERS[color]);
    for (const { x, y, scale } of CAMPS) await drawOnField(context, camp, [x, y], scale);
    const catapult = drawSiegeWorks(OWNERS[color]);
    for (const place of CATAPULTS) await drawOnField(context, catapult, place, 1.15);
  });

/** `country` selects the colour of the walls. */
export const paintCity = (out: string, path: string, country: number, color: SideColor): Promise<void> =>
  paintArea(join(out, path), CITY_AREA, (context) =>
    drawOnField(context, drawFortress(OWNERS[color], country), CITY_PLACE, CITY_SCALE),
  );
