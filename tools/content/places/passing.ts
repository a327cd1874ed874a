import { type Canvas, createCanvas } from '@napi-rs/canvas';
import { join } from 'node:path';
import { paint } from '../atlas';
import { drawHomeBuilding } from '../buildings/look';
import type { Role } from '../figures/cast';
import { figure } from '../figures/figure';
import { writeWhole } from '../files';
import { bush } from './earth';
import { ridge, sky } from './sky';
import { chance, each, HEIGHT, range, setStage, WIDTH, scaleAt } from './stage';
import { GREENS, pine } from './wilds';

/** Selects the random numbers of the landscape. */
const SEED = 41;

/** A strip over the whole width of the picture. */
const strip = (y: number, height: number, color: string, opacity = 1): string =>
  `<rect y="${y}" width="${WIDTH}" height="${height}" fill="${color}" opacity="${opacity}"/>`;

/** The road with two ruts, between its darker edges. */
const ROAD =
  strip(466, 194, '#d9c08c') +
  strip(466, 5, '#a88e5c', 0.6) +
  strip(530, 4, '#c4a872', 0.7) +
  strip(600, 4, '#c4a872', 0.7) +
  strip(654, 6, '#a88e5c', 0.6);

const MEADOW = `<linearGradient id="meadow" x2="0" y2="1"><stop offset="0" stop-color="#9ab070"/><stop offset="1" stop-color="#5e7a48"/></linearGradient>${strip(430, HEIGHT - 430, 'url(#meadow)')}`;

/** A row of firs at the distance `z`, from the left edge of the picture to its middle. Lengths are in metres. */
function rowOfFirs(z: number, spacing: number, height: number): string {
  const leftEdge = -WIDTH / 2 / scaleAt(z);
  return each(range(leftEdge, 0.2, spacing), (x, i) =>
    pine(x + chance() * spacing * 0.6, z, height * (0.8 + chance() * 0.4), GREENS[i % 4]),
  );
}

/** Small bushes between the viewer and the road, in the left half of the picture. */
const rowOfBushes = (): string =>
  each(range(-3.2, 0, 0.7), (x, i) =>
    bush(x + chance() * 0.5, 0, 4.3 + (i % 3) * 0.2, 0.12 + chance() * 0.08, GREENS[i % 4]),
  );

/**
 * Draws a road that runs from left to right, in front of woods and mountains. Trees and bushes are only in the left
 * half, as `passingLand` covers the right half with its mirror image.
 */
function roadside(): string {
  setStage({ haze: '#b8c8bc', ink: '#22302c', eye: 1.9, far: 30 }, SEED);
  return [
    sky('#86b0c8', '#c4d8d4', '#f2e4c0'),
    ridge(420, 250, '#a4b6c0', 6, '#f6f4ec'),
    ridge(440, 110, '#88a494', 9),
    MEADOW,
    rowOfFirs(20, 1.5, 3.6),
    rowOfFirs(16, 2.2, 3.8),
    ROAD,
    rowOfBushes(),
  ].join('');
}

/**
 * Paints the landscape with its left half mirrored at the right. So both edges are alike, and a window can repeat the
 * picture sideways without a seam.
 */
async function passingLand(): Promise<Canvas> {
  const land = await paint({ name: '', width: WIDTH, height: HEIGHT, body: roadside() }, 1);
  const picture = createCanvas(WIDTH, HEIGHT);
  const context = picture.getContext('2d');
  for (const side of [1, -1]) {
    context.setTransform(side, 0, 0, 1, side < 0 ? WIDTH : 0, 0);
    context.drawImage(land, 0, 0, WIDTH / 2, HEIGHT, 0, 0, WIDTH / 2, HEIGHT);
  }
  return picture;
}

/** Paints the landscape for windows in which it scrolls past. */
export async function paintPassing(out: string, path: string): Promise<void> {
  const picture = await passingLand();
  writeWhole(join(out, path), await picture.encode('jpeg', 82));
}

/** Size of the picture with the farm, and the left upper corner of the part of the landscape that it shows. */
const FARM_PICTURE = { width: 800, height: 190, landX: 260, landY: 396 };

/** Place of the farm in its picture. */
const FARM_X = 490;
const FARM_Y = -6;
/** Place of the unit that is nearest to the farm, and the distance of each next one behind it. */
const FIRST_WALKER_X = 330;
const WALKER_DISTANCE = 84;

/** Draws the unit with the number `i` of a team that walks to the right. Heroes walk a little further back. */
function drawWalker({ kind, dress }: Role, i: number): string {
  const x = FIRST_WALKER_X - i * WALKER_DISTANCE;
  const y = kind === 'hero' ? 122 : 130;
  // Each unit is at another moment of its step.
  const phase = i * 0.3;
  return `<g transform="translate(${x} ${y}) scale(0.95)">${figure(kind, dress, 'walk', phase)}</g>`;
}

/** Paints the picture of a hint for the field map: the team walks from the left towards a farm. */
export async function paintFarm(out: string, path: string, team: Role[]): Promise<void> {
  const { width, height, landX, landY } = FARM_PICTURE;
  const picture = createCanvas(width, height);
  const context = picture.getContext('2d');
  context.drawImage(await passingLand(), -landX, -landY);
  const level = 3;
  const skin = 1;
  const farm = drawHomeBuilding('farm', level, skin);
  context.drawImage(await paint(farm, 1), FARM_X, FARM_Y, farm.width, farm.height);
  const walkers = { name: '', width, height, body: team.map(drawWalker).join(''), relief: { scale: 0.95 } };
  context.drawImage(await paint(walkers, 1), 0, 0);
  writeWhole(join(out, path), await picture.encode('png'));
}
