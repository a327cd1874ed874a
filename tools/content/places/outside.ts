import { shade } from '../draw/ink';
import {
  air,
  chance,
  depthOf,
  each,
  type Flat,
  ground,
  mood,
  nextName,
  outline,
  project,
  range,
  rect,
  ring,
  scaleAt,
  shape,
  type Surface,
  tiles,
  wall,
} from './stage';

// Sky, mountains and ground are drawn directly on the picture, wider than the stage, for wide screens.
const SKY_LEFT = -200;
const SKY_WIDTH = 1734;
const HORIZON = 540;

/** Draws the sky down to the horizon, with `colors` from top to bottom. */
export function sky(...colors: string[]): string {
  const id = nextName();
  return `<linearGradient id="${id}" x2="0" y2="1">${each(colors, (color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`)}</linearGradient><rect x="${SKY_LEFT}" width="${SKY_WIDTH}" height="${HORIZON}" fill="url(#${id})"/>`;
}

// Outlines of a mountain: -1 to 1 from its left to its right end, and 0 to 1 from its foot to its peak.

const MOUNTAIN: Flat[] = [
  [-1, 0],
  [-0.45, 0.5],
  [-0.3, 0.58],
  [0, 1],
  [0.25, 0.7],
  [0.5, 0.48],
  [1, 0],
];
const DARK_FLANK: Flat[] = [
  [0, 1],
  [0.25, 0.7],
  [0.5, 0.48],
  [0.8, 0.18],
  [0.46, 0.3],
  [0.36, 0.16],
  [0.2, 0.44],
  [0.08, 0.3],
  [0.1, 0.62],
];
const SNOW_CAP: Flat[] = [
  [0, 1],
  [-0.2, 0.72],
  [-0.1, 0.76],
  [-0.04, 0.66],
  [0.06, 0.76],
  [0.12, 0.7],
  [0.2, 0.76],
];

/**
 * Draws a range of `count` mountains with a light left and a dark right flank. `foot` is the y of their foot in the
 * picture and `height` their greatest height, both in pixels. With `snow`, the colour of the snow, their tops are
 * white.
 */
export function ridge(foot: number, height: number, color: string, count = 7, snow?: string): string {
  // In random order, so that the mountains do not overlap from left to right like scales.
  const drawingOrder = range(0, count + 1)
    .map((i) => ({ i, luck: chance() }))
    .sort((first, second) => first.luck - second.luck);
  return (
    each(drawingOrder, ({ i }) => {
      const halfWidth = (SKY_WIDTH / count) * (0.75 + chance() * 0.3);
      const peakX = SKY_LEFT + (SKY_WIDTH / count) * (i + (chance() - 0.5) * 0.5);
      const peakHeight = height * (0.55 + chance() * 0.45);
      const outlineOf = (points: Flat[]) =>
        `M${points.map(([across, up]) => `${(peakX + across * halfWidth).toFixed(0)} ${(foot - up * peakHeight).toFixed(0)}`).join('L')}Z`;
      return (
        `<path d="${outlineOf(MOUNTAIN)}" fill="${color}"/>` +
        `<path d="${outlineOf(DARK_FLANK)}" fill="${shade(color, 0.86)}"/>` +
        (snow ? `<path d="${outlineOf(SNOW_CAP)}" fill="${snow}"/>` : '')
      );
    }) + `<rect x="${SKY_LEFT}" y="${foot - 1}" width="${SKY_WIDTH}" height="${HORIZON - foot}" fill="${color}"/>`
  );
}

/** Draws the bars of a window: upright ones that divide it into `columns`, and others across it every 80 cm. */
function windowBars(wallSurface: Surface, points: Flat[], columns: number): string {
  const positions = points.map(([u]) => u);
  const heights = points.map(([, v]) => v);
  const left = Math.min(...positions);
  const right = Math.max(...positions);
  const low = Math.min(...heights);
  const high = Math.max(...heights);
  const upright = each(range(1, columns), (i) => {
    const u = left + ((right - left) * i) / columns;
    return shape(wallSurface, rect(u - 0.03, u + 0.03, low, high), '#5a4636', 0.4);
  });
  const across = each(range(low + 0.8, high, 0.8), (v) =>
    shape(wallSurface, rect(left, right, v - 0.025, v + 0.025), '#5a4636', 0.4),
  );
  return upright + across;
}

/**
 * Draws a window or a door in a wall, with the drawing `view` behind it. `points` are its corners in metres, `trim` is
 * the colour of the frame, and `bars` the number of columns into which bars divide a window.
 */
export function opening(wallSurface: Surface, points: Flat[], view: string, trim = '#b8a88c', bars = 0): string {
  const edge = outline(wallSurface, points);
  const z = depthOf(wallSurface, points);
  const id = nextName();
  // A door begins at the floor. Its frame has no lower side.
  const isDoor = points[0][1] < 0.05;
  const frame = (color: string, width: number) =>
    `<path d="${isDoor ? edge.slice(0, -1) : edge}" fill="none" stroke="${air(color, z)}" stroke-width="${width * scaleAt(z)}" stroke-linejoin="round"/>`;
  const drawnBars = bars ? windowBars(wallSurface, points, bars) : '';
  return `${frame(mood.ink, 0.36)}${frame(trim, 0.3)}<clipPath id="${id}"><path d="${edge}"/></clipPath><g clip-path="url(#${id})">${view}${drawnBars}</g>${frame(mood.ink, 0.05)}`;
}

/**
 * Draws open ground up to the distance `horizon`, in metres, with 46 darker or lighter patches and many tufts. With
 * `grass`, the tufts are higher and there are more of them.
 */
export function earth(color: string, horizon: number, grass = false): string {
  const patches = each(range(0, 46), () => {
    const z = 5 + chance() ** 1.6 * (horizon - 7);
    const x = (chance() - 0.5) * z * 2;
    const radius = 0.4 + chance() * 1.1;
    return shape(
      ground(0),
      ring(x, z, radius, 14).map(([u, v]): Flat => [x + (u - x) * 1.8, v]),
      shade(color, 0.95 + chance() * 0.08),
      0,
    );
  });
  const tufts = each(range(0, grass ? 90 : 40), () => {
    const z = 5 + chance() * horizon * 0.5;
    const x = (chance() - 0.5) * z * 1.9;
    const height = grass ? 0.1 : 0.05;
    return shape(
      wall(z),
      [
        [x - 0.09, 0],
        [x - 0.07, height],
        [x - 0.01, height * 0.4],
        [x + 0.02, height * 1.3],
        [x + 0.05, height * 0.4],
        [x + 0.09, height * 0.9],
        [x + 0.1, 0],
      ],
      shade(color, 0.78),
      0,
    );
  });
  return tiles(ground(0), [-40, 40, 80], [2.2 * mood.eye, horizon, 0.5], color, { some: 0 }) + patches + tufts;
}

/** Draws a bush of six round parts. x, y, z is the middle of its foot. */
export const bush = (x: number, y: number, z: number, radius: number, color: string): string =>
  each(
    [
      [-0.7, 0.1],
      [0.7, 0.1],
      [0, 0.35],
      [-0.35, 0.75],
      [0.4, 0.7],
      [0.05, 1.1],
    ],
    ([across, up]) => {
      const [centreX, centreY] = project([x + across * radius, y + up * radius, z]);
      const size = radius * 0.62 * scaleAt(z);
      return `<circle cx="${centreX}" cy="${centreY}" r="${size}" fill="${air(color, z)}" stroke="${air(mood.ink, z)}" stroke-width="${15 / z}"/><circle cx="${centreX - size * 0.2}" cy="${centreY - size * 0.25}" r="${size * 0.6}" fill="${air(shade(color, 1.16), z)}"/>`;
    },
  );
