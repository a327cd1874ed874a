import {
  both,
  chance,
  each,
  type Flat,
  lathe,
  nextName,
  type Point,
  project,
  range,
  scaleAt,
  shape,
  type Surface,
  wall,
  pathAround,
} from './stage';

// Light is drawn above everything else and brightens what is below. All positions and lengths are in metres of the
// stage.

/** Draws a round light that fades from its middle at x, y, z to `radius`. `strength` is its opacity in the middle. */
export function glow(x: number, y: number, z: number, radius: number, color = '#ffb254', strength = 0.5): string {
  const [centreX, centreY] = project([x, y, z]);
  const id = nextName();
  const fadingStops = each(
    [0.46, 0.2, 0.06, 0],
    (share, i) => `<stop offset="${0.25 + i * 0.25}" stop-color="${color}" stop-opacity="${strength * share}"/>`,
  );
  return (
    `<radialGradient id="${id}"><stop offset="0" stop-color="${color}" stop-opacity="${strength}"/>${fadingStops}</radialGradient>` +
    `<circle cx="${centreX}" cy="${centreY}" r="${radius * scaleAt(z)}" fill="url(#${id})" style="mix-blend-mode:screen"/>`
  );
}

/** Outline of a flame that is about 1 high. 0,0 is the middle of its foot. */
const FLAME =
  'M0 .08C-.42 .08 -.42 -.3 -.2 -.55C-.18 -.4 -.1 -.38 -.08 -.45C-.1 -.75 0 -.9 .1 -1.05C.08 -.8 .36 -.6 .34 -.25C.33 0 .2 .08 0 .08Z';

/** Draws a flame whose foot is at x, y, z, in three colours, with a glow around it. */
export function flame(x: number, y: number, z: number, height: number, glowRadius = height * 7): string {
  const [footX, footY] = project([x, y, z]);
  const layers: [size: number, color: string][] = [
    [1, '#d9662c'],
    [0.7, '#f2a040'],
    [0.4, '#ffe2a0'],
  ];
  return (
    glow(x, y + height * 0.5, z, glowRadius) +
    `<g transform="translate(${footX} ${footY}) scale(${height * scaleAt(z)})">${each(layers, ([size, color]) => `<path transform="scale(${size})" d="${FLAME}" fill="${color}"/>`)}</g>`
  );
}

/** Draws a torch on a wall. Its flame begins at x, y, z, and the handle is below. */
export const torch = (x: number, y: number, z: number): string =>
  shape(
    wall(z),
    [
      [x - 0.05, y - 0.6],
      [x + 0.05, y - 0.6],
      [x + 0.1, y],
      [x - 0.1, y],
    ],
    '#5a3c28',
  ) + flame(x, y, z, 0.5);

/** Draws a candle that stands at x, y, z. */
export const candle = (x: number, y: number, z: number): string =>
  lathe(x, y, z, '#e8d8b0', [
    [0.03, 0],
    [0.03, 0.16],
  ]) + flame(x, y + 0.17, z, 0.13, 0.9);

/** A log in a fire, 1 m wide, from its foot to its upper end. 0,0 is the middle of the fire. */
const LOG: Flat[] = [
  [-0.6, 0],
  [0.45, 0.16],
  [0.47, 0.28],
  [-0.6, 0.13],
];

/** Draws two crossed logs with three flames above them. x, z is the middle, `y` the height of the ground. */
export function fire(x: number, z: number, size = 1, y = 0): string {
  const log = (side: number) => LOG.map(([u, v]): Flat => [x + side * u * size, y + v * size]);
  const drawFlame = (shift: number, height: number, glowRadius: number) =>
    flame(x + shift * size, y + 0.12, z, height * size, glowRadius);
  return (
    both((side) => shape(wall(z), log(side), '#5a3826')) +
    drawFlame(-0.3, 0.5, 1) +
    drawFlame(0.28, 0.56, 1) +
    drawFlame(0, 0.95, 6 * size)
  );
}

/** Draws a bowl of fire on a stand, which stands on the floor at x, z. */
export const brazier = (x: number, z: number, height = 1.1, size = 1): string =>
  lathe(
    x,
    0,
    z,
    '#6a5440',
    [
      [0.28 * size, 0],
      [0.07 * size, 0.12],
      [0.07 * size, height - 0.3],
      [0.36 * size, height - 0.05],
      [0.4 * size, height],
    ],
    { top: '#c2542a' },
  ) + flame(x, height, z, 0.65 * size);

interface ShaftOptions {
  color?: string;
  strength?: number;
  /** Direction of the light, as metres in x, y and z. */
  direction?: Point;
}

/** The point at which light that passes a point of the stage meets the floor. */
function projectToFloor([x, y, z]: Point, [dx, dy, dz]: Point): Point {
  return [x - (dx * y) / dy, 0, z - (dz * y) / dy];
}

/** Sunlight falls to the right, down, and a little towards the viewer. */
const SUNLIGHT: Point = [1, -0.9, -0.25];

/** The outline of the light that passes an upright line of a window and meets the floor. */
const beam = (lower: Point, upper: Point, direction: Point): string =>
  pathAround([lower, upper, projectToFloor(upper, direction), projectToFloor(lower, direction)]);

/**
 * Draws sunlight that falls through a window: a bright spot on the floor, and five beams from the window to the spot.
 * The window lies on the wall `wallSurface`, between the positions `from` and `to` and the heights `low` and `high`.
 */
export function shaft(
  wallSurface: Surface,
  from: number,
  to: number,
  low: number,
  high: number,
  { color = '#ffe6b0', strength = 0.3, direction = SUNLIGHT }: ShaftOptions = {},
): string {
  const windowCorners = [wallSurface(from, low), wallSurface(from, high), wallSurface(to, high), wallSurface(to, low)];
  const brightSpot = pathAround(windowCorners.map((corner) => projectToFloor(corner, direction)));
  const fivePositions = range(0, 5).map((i) => from + ((to - from) * i) / 4);
  const beams = fivePositions.map((u) => beam(wallSurface(u, low), wallSurface(u, high), direction));
  return (
    `<g style="mix-blend-mode:screen" fill="${color}"><path opacity="${strength * 0.7}" d="${brightSpot}"/>` +
    each(beams, (path) => `<path fill="url(#ray)" opacity="${strength * 0.3}" d="${path}"/>`) +
    '</g>'
  );
}

/** Dust or sparks in the air. */
export const motes = (count: number, color: string, strength = 0.5): string =>
  each(
    range(0, count),
    () =>
      `<circle cx="${-140 + chance() * 1614}" cy="${80 + chance() * 560}" r="${0.8 + chance() * 1.8}" fill="${color}" opacity="${strength * (0.3 + chance() * 0.7)}"/>`,
  );
