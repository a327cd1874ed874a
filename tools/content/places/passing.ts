import { type Canvas, createCanvas } from '@napi-rs/canvas';
import { join } from 'node:path';
import { paint } from '../atlas';
import { drawHomeBuilding } from '../buildings/look';
import type { Role } from '../figures/cast';
import { figure } from '../figures/figure';
import { writeWhole } from '../files';
import { bush, ridge, sky } from './outside';
import { chance, each, HEIGHT, range, setStage, WIDTH, scaleAt } from './stage';
import { pine } from './wilds';

const GREENS = ['#4f7f5a', '#5c8c5c', '#3f7050', '#6a9460'];

/**
 * Draws a road that runs from left to right, in front of woods and mountains. Trees and bushes are only in the left
 * half, as `passingLand` covers the right half with its mirror image.
 */
function roadside(): string {
  setStage({ haze: '#b8c8bc', ink: '#22302c', eye: 1.9, far: 30 }, 41);
  const rowOfPines = (z: number, distance: number, high: number) =>
    each(range(-WIDTH / 2 / scaleAt(z), 0.2, distance), (x, i) =>
      pine(x + chance() * distance * 0.6, z, high * (0.8 + chance() * 0.4), GREENS[i % 4]),
    );
  const road =
    `<rect y="466" width="${WIDTH}" height="194" fill="#d9c08c"/>` +
    `<rect y="466" width="${WIDTH}" height="5" fill="#a88e5c" opacity=".6"/>` +
    `<rect y="530" width="${WIDTH}" height="4" fill="#c4a872" opacity=".7"/>` +
    `<rect y="600" width="${WIDTH}" height="4" fill="#c4a872" opacity=".7"/>` +
    `<rect y="654" width="${WIDTH}" height="6" fill="#a88e5c" opacity=".6"/>`;
  return (
    sky('#86b0c8', '#c4d8d4', '#f2e4c0') +
    ridge(420, 250, '#a4b6c0', 6, '#f6f4ec') +
    ridge(440, 110, '#88a494', 9) +
    `<linearGradient id="meadow" x2="0" y2="1"><stop offset="0" stop-color="#9ab070"/><stop offset="1" stop-color="#5e7a48"/></linearGradient><rect y="430" width="${WIDTH}" height="${HEIGHT - 430}" fill="url(#meadow)"/>` +
    rowOfPines(20, 1.5, 3.6) +
    rowOfPines(16, 2.2, 3.8) +
    road +
    each(range(-3.2, 0, 0.7), (x, i) =>
      bush(x + chance() * 0.5, 0, 4.3 + (i % 3) * 0.2, 0.12 + chance() * 0.08, GREENS[i % 4]),
    )
  );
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

/** Paints the picture of a hint for the field map: the team walks from the left towards a farm. */
export async function paintFarm(out: string, path: string, team: Role[]): Promise<void> {
  const picture = createCanvas(800, 190);
  const context = picture.getContext('2d');
  // The picture shows the strip of the landscape around the road.
  context.drawImage(await passingLand(), -260, -396);
  const farm = drawHomeBuilding('farm', 3, 1);
  context.drawImage(await paint(farm, 1), 490, -6, farm.width, farm.height);
  const march = team
    .map(
      ({ kind, dress }, i) =>
        `<g transform="translate(${330 - i * 84} ${kind === 'hero' ? 122 : 130}) scale(0.95)">${figure(kind, dress, 'walk', i * 0.3)}</g>`,
    )
    .join('');
  context.drawImage(await paint({ name: '', width: 800, height: 190, body: march }, 1), 0, 0);
  writeWhole(join(out, path), await picture.encode('png'));
}
