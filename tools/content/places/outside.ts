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

// Parts of places under the open sky: sky, mountains, ground and bushes, and windows through which they are seen.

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

/** Draws a mountain with a light left and a dark right flank, and with a white top if `snow` is the colour of snow. */
function mountain(x: number, foot: number, halfWidth: number, height: number, color: string, snow?: string): string {
  const draw = (outlinePoints: Flat[], fill: string) => {
    const points = outlinePoints.map(
      ([across, up]) => `${(x + across * halfWidth).toFixed(0)} ${(foot - up * height).toFixed(0)}`,
    );
    return `<path d="M${points.join('L')}Z" fill="${fill}"/>`;
  };
  return draw(MOUNTAIN, color) + draw(DARK_FLANK, shade(color, 0.86)) + (snow ? draw(SNOW_CAP, snow) : '');
}

/**
 * Draws a range of `count` mountains, and the land in front of it up to the horizon. `foot` is the y of their foot in
 * the picture and `height` their greatest height, both in pixels. With `snow`, the colour of the snow, their tops are
 * white.
 */
export function ridge(foot: number, height: number, color: string, count = 7, snow?: string): string {
  // In random order, so that the mountains do not overlap from left to right like scales.
  const drawingOrder = range(0, count + 1)
    .map((i) => ({ i, luck: chance() }))
    .sort((first, second) => first.luck - second.luck);
  const distance = SKY_WIDTH / count;
  const mountains = each(drawingOrder, ({ i }) => {
    const halfWidth = distance * (0.75 + chance() * 0.3);
    const x = SKY_LEFT + distance * (i + (chance() - 0.5) * 0.5);
    return mountain(x, foot, halfWidth, height * (0.55 + chance() * 0.45), color, snow);
  });
  const land = `<rect x="${SKY_LEFT}" y="${foot - 1}" width="${SKY_WIDTH}" height="${HORIZON - foot}" fill="${color}"/>`;
  return mountains + land;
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

/** Widths of the three lines that form a frame, in metres. The widest remains visible as the outer edge. */
const OUTER_EDGE = 0.36;
const FRAME = 0.3;
const INNER_EDGE = 0.05;

/** The line along which the frame of an opening is drawn. A door begins at the floor, and has no frame there. */
function framePath(points: Flat[], closedPath: string): string {
  const isDoor = points[0][1] < 0.05;
  return isDoor ? closedPath.replace(/Z$/, '') : closedPath;
}

/**
 * Draws a window or a door in a wall, with the drawing `view` behind it. `points` are its corners in metres, `trim` is
 * the colour of the frame, and `bars` the number of columns into which bars divide a window.
 */
export function opening(wallSurface: Surface, points: Flat[], view: string, trim = '#b8a88c', bars = 0): string {
  const edge = outline(wallSurface, points);
  const z = depthOf(wallSurface, points);
  const clipName = nextName();
  const strokeFrame = (color: string, width: number) =>
    `<path d="${framePath(points, edge)}" fill="none" stroke="${air(color, z)}" stroke-width="${width * scaleAt(z)}" stroke-linejoin="round"/>`;
  const drawnBars = bars ? windowBars(wallSurface, points, bars) : '';
  return [
    strokeFrame(mood.ink, OUTER_EDGE),
    strokeFrame(trim, FRAME),
    `<clipPath id="${clipName}"><path d="${edge}"/></clipPath><g clip-path="url(#${clipName})">${view}${drawnBars}</g>`,
    strokeFrame(mood.ink, INNER_EDGE),
  ].join('');
}

/** A tuft of grass with three blades, whose longest one reaches 1.3. 0,0 is the middle of its foot. */
const TUFT: Flat[] = [
  [-0.09, 0],
  [-0.07, 1],
  [-0.01, 0.4],
  [0.02, 1.3],
  [0.05, 0.4],
  [0.09, 0.9],
  [0.1, 0],
];

/** Draws a flat patch of ground that is a little darker or lighter. Most patches are near the viewer. */
function patch(color: string, horizon: number): string {
  const z = 5 + chance() ** 1.6 * (horizon - 7);
  const x = (chance() - 0.5) * z * 2;
  const circle = ring(x, z, 0.4 + chance() * 1.1, 14);
  const ellipse = circle.map(([u, v]): Flat => [x + (u - x) * 1.8, v]);
  return shape(ground(0), ellipse, shade(color, 0.95 + chance() * 0.08), 0);
}

/** Draws a tuft of grass in the nearer half of the ground. */
function tuft(color: string, horizon: number, height: number): string {
  const z = 5 + chance() * horizon * 0.5;
  const x = (chance() - 0.5) * z * 1.9;
  const blades = TUFT.map(([across, up]): Flat => [x + across, up * height]);
  return shape(wall(z), blades, shade(color, 0.78), 0);
}

/**
 * Draws open ground up to the distance `horizon`, in metres, with darker and lighter patches and many tufts. With
 * `grass`, the tufts are higher and there are more of them.
 */
export function earth(color: string, horizon: number, grass = false): string {
  const patches = each(range(0, 46), () => patch(color, horizon));
  const tufts = each(range(0, grass ? 90 : 40), () => tuft(color, horizon, grass ? 0.1 : 0.05));
  // The lower edge of the picture shows the ground at this distance.
  const nearestGround = 2.2 * mood.eye;
  const plainGround = tiles(ground(0), [-40, 40, 80], [nearestGround, horizon, 0.5], color, { visibleShare: 0 });
  return plainGround + patches + tufts;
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
