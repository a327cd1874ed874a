import { shade } from '../draw/ink';
import { pennant } from './hangings';
import { fire, flame, glow } from './light';
import { bush } from './earth';
import {
  arch,
  both,
  box,
  chance,
  dot,
  each,
  type Flat,
  ground,
  lathe,
  pick,
  project,
  range,
  rect,
  scaleAt,
  shape,
  wall,
} from './stage';

// The functions below draw furniture, seen from the front. `x` and `z` are its position on the floor, in metres: the
// middle of round things, and the left front corner of others.

/** Draws a column with a wider foot and head. */
export const column = (x: number, z: number, height: number, radius: number, color: string) =>
  lathe(
    x,
    0,
    z,
    color,
    [
      [radius * 1.5, 0],
      [radius * 1.5, 0.25],
      [radius * 1.1, 0.4],
      [radius, 0.5],
      [radius * 0.88, height - 0.6],
      [radius * 1.1, height - 0.5],
      [radius * 1.5, height - 0.2],
      [radius * 1.5, height],
    ],
    {
      hoops: [
        [radius * 1.05, 0.45],
        [radius * 0.9, height - 0.6],
      ],
    },
  );
/** Draws a barrel with two hoops, 0.9 m high at scale 1. */
export const barrel = (x: number, z: number, color = '#8a5a34', y = 0, scale = 1) =>
  lathe(
    x,
    y,
    z,
    color,
    [
      [0.3 * scale, 0],
      [0.37 * scale, 0.25 * scale],
      [0.39 * scale, 0.45 * scale],
      [0.37 * scale, 0.65 * scale],
      [0.3 * scale, 0.9 * scale],
    ],
    {
      hoops: [
        [0.36 * scale, 0.2 * scale],
        [0.36 * scale, 0.7 * scale],
      ],
    },
  );
/** Draws a table with four legs. */
export const table = (x: number, z: number, width: number, depth: number, color = '#8a5c38', height = 0.8) =>
  each(
    [
      [0, depth - 0.12],
      [width - 0.12, depth - 0.12],
      [0, 0],
      [width - 0.12, 0],
    ],
    ([legX, legZ]) => box(x + legX, 0, z + legZ, 0.12, height, 0.12, shade(color, 0.8)),
  ) + box(x - 0.08, height, z - 0.08, width + 0.16, 0.09, depth + 0.16, color);
export const mug = (x: number, y: number, z: number) =>
  lathe(
    x,
    y,
    z,
    '#c89a58',
    [
      [0.08, 0],
      [0.09, 0.2],
    ],
    { top: '#f0e2c0' },
  );
export const bench = (x: number, z: number, width: number) =>
  both((side) => box(x + width / 2 + side * (width / 2 - 0.2) - 0.05, 0, z + 0.1, 0.1, 0.45, 0.1, '#6a4228')) +
  box(x, 0.45, z, width, 0.07, 0.32, '#7a5032');
/** Draws a flat crate with eight fruits in two rows. */
export const crate = (x: number, y: number, z: number, fruitColor: string) =>
  box(x, y, z, 0.48, 0.16, 1, '#8a6038') +
  each(range(0, 8), (fruit) =>
    dot(x + 0.09 + (fruit % 4) * 0.1, y + 0.18 + (fruit > 3 ? 0.07 : 0), z + 0.2, 0.07, fruitColor),
  );
/** Draws a market stall: a counter with four crates of fruit, below a striped awning on two posts. */
export const stall = (x: number, z: number, color: string) =>
  both((side) => box(x + 1.05 + side * 1.05, 0, z + 1.5, 0.1, 2.6, 0.1, '#80582f')) +
  box(x, 0, z, 2.2, 0.85, 1.3, '#a87a48') +
  each(['#c8543c', '#d8a03c', '#7f9a4c', '#c8543c'], (fruitColor, i) =>
    crate(x + 0.05 + i * 0.54, 0.85, z + 0.1, fruitColor),
  ) +
  each(range(0, 6), (i) => {
    const left = x - 0.2 + i * 0.43,
      cloth = i % 2 ? '#eadcb8' : color;
    return (
      shape((u, v) => [u, 2.75 - v * 0.5, z + 1.6 - v * 1.9], rect(left, left + 0.43, 0, 1), cloth, 0.8) +
      shape(
        wall(z - 0.3),
        [
          [left, 2.25],
          [left + 0.43, 2.25],
          [left + 0.43, 2.08],
          [left + 0.215, 1.98],
          [left, 2.08],
        ],
        shade(cloth, 0.9),
        0.8,
      )
    );
  });
/** Draws a tent with a lit entrance and a flag. The side that faces the middle of the stage is visible too. */
export const tent = (x: number, z: number, width: number, height: number, color: string) => {
  const middle = x + width / 2,
    depthDirection = x < 0 ? 1 : -1,
    front = (points: Flat[], c: string, line = 1) =>
      shape(
        wall(z),
        points.map(([u, v]) => [middle + u * width, v * height]),
        c,
        line,
      );
  return (
    shape(
      (u, v) => [middle + (depthDirection * v * width) / 2, height - v * height, z + u],
      rect(0, width, 0, 1),
      shade(color, x < 0 ? 0.6 : 0.95),
    ) +
    front(
      [
        [-0.5, 0],
        [0.5, 0],
        [0, 1],
      ],
      color,
    ) +
    front(
      [
        [0, 1],
        [0.5, 0],
        [0.2, 0],
      ],
      shade(color, 0.8),
      0,
    ) +
    front(
      [
        [-0.14, 0],
        [0, 0.78],
        [0.14, 0],
      ],
      '#e8a050',
    ) +
    front(
      [
        [-0.14, 0],
        [0, 0.78],
        [-0.22, 0],
      ],
      shade(color, 1.15),
      0.7,
    ) +
    box(middle - 0.03, height, z, 0.06, 0.5, 0.06, '#4a3424') +
    pennant(middle, height + 0.5, z, 0.5, '#a8483c')
  );
};
/** Draws a heap of gold coins that glows, with its middle at `x`. */
export const hoard = (x: number, z: number, halfWidth: number, height: number) => {
  const heightAt = (across: number) => height * Math.max(0, 1 - across * across) ** 0.8;
  return (
    shape(
      wall(z),
      range(-10, 11).map((i) => [x + (i / 10) * halfWidth, heightAt(i / 10) * (0.94 + chance() * 0.12)]),
      '#b8842e',
    ) +
    each(range(0, halfWidth * height * 70), () => {
      const t = (chance() * 2 - 1) * 0.9;
      return dot(
        x + t * halfWidth,
        heightAt(t) * chance() * 0.9 + 0.03,
        z,
        0.075,
        pick(['#e8b84c', '#d09a38', '#f4d070']),
        0.45,
        '#6a4418',
      );
    }) +
    glow(x, height * 0.6, z, halfWidth * 2, '#ffc048', 0.4)
  );
};
/** Draws a fireplace with a burning fire, and three jugs on its shelf. */
export const hearth = (x: number, z: number) =>
  box(x, 0, z, 2.7, 1.9, 0.8, '#94846f') +
  shape(wall(z), arch(x + 0.5, x + 2.2, 0, 1.4), '#3a1c12') +
  box(x - 0.2, 1.9, z - 0.1, 3.1, 0.18, 0.9, '#6a4228') +
  fire(x + 1.35, z, 0.85) +
  each([0.2, 0.7, 2.3], (jugX) =>
    lathe(x + jugX, 2.08, z + 0.3, '#6f8a84', [
      [0.1, 0],
      [0.14, 0.15],
      [0.07, 0.3],
      [0.09, 0.36],
    ]),
  );
/** Draws the fire of a smith: glowing coals on a stone block, and the hood above it. */
export const forge = (x: number, z: number) =>
  box(x, 0, z, 3.4, 1, 2.4, '#54443e') +
  shape(
    wall(z),
    [
      [x - 0.2, 2.4],
      [x + 3.4, 2.4],
      [x + 2.6, 4.8],
      [x + 0.6, 4.8],
    ],
    '#3e3230',
  ) +
  shape(wall(z), rect(x - 0.3, x + 3.5, 2.2, 2.45), '#5c4a42') +
  shape(wall(z), arch(x + 0.4, x + 1.3, 0.1, 0.75), '#2a1612') +
  shape(ground(1.01), rect(x + 0.3, x + 3.1, z + 0.1, z + 2), '#e8762c') +
  fire(x + 1.7, z + 0.4, 1, 1) +
  glow(x + 1.7, 1.4, z, 8, '#ff7a2c', 0.5);
/** Draws a golden throne in the middle of the stage. `y` is the height of the platform below it. */
export const throne = (y: number, z: number) =>
  shape(
    wall(z + 0.9),
    [
      [-0.85, 0],
      [0.85, 0],
      [0.85, 2.4],
      [0.55, 2.6],
      [0.3, 3.2],
      [0, 3.6],
      [-0.3, 3.2],
      [-0.55, 2.6],
      [-0.85, 2.4],
    ].map(([u, v]) => [u, y + v]),
    '#d0a04a',
  ) +
  shape(wall(z + 0.8), arch(-0.58, 0.58, y + 0.3, y + 2.5), '#8c2f34') +
  box(-0.75, y, z + 0.1, 1.5, 0.6, 0.7, '#c8984a') +
  both((side) => box(side * 0.8 - 0.12, y, z, 0.24, 1.05, 0.8, '#d8ac58'));
/** Draws a bowl of fire on three round steps, in the middle of the stage. */
export const altar = (z: number) =>
  each([2.6, 2.1, 1.6], (radius, step) =>
    lathe(0, step * 0.2, z, '#d2c8c2', [
      [radius, 0],
      [radius, 0.2],
    ]),
  ) +
  lathe(
    0,
    0.6,
    z,
    '#d8cdc2',
    [
      [0.5, 0],
      [0.5, 0.1],
      [0.3, 0.2],
      [0.28, 0.8],
      [0.7, 1.05],
      [0.75, 1.2],
    ],
    { top: '#d88a4c' },
  ) +
  flame(0, 1.8, z, 1.1, 6);
/** Draws a stone urn with a bush in it. */
export const urn = (x: number, z: number) =>
  lathe(
    x,
    0,
    z,
    '#b8a498',
    [
      [0.3, 0],
      [0.3, 0.1],
      [0.18, 0.2],
      [0.36, 0.5],
      [0.42, 0.75],
      [0.38, 1],
      [0.44, 1.1],
    ],
    { top: '#6f8a6a' },
  ) + bush(x, 1.25, z, 0.42, '#6f9470');
/** Draws a globe on a stand. `y` is the height of its middle. */
export const globe = (x: number, y: number, z: number, radius: number) => {
  // The continents below are drawn on a globe with a radius of 62.
  const [centreX, centreY] = project([x, y, z]),
    scale = (radius * scaleAt(z)) / 62;
  return (
    lathe(x, 0, z, '#7a5234', [
      [0.4, 0],
      [0.1, 0.12],
      [0.07, y - radius - 0.1],
      [0.2, y - radius + 0.05],
    ]) +
    dot(x, y, z, radius, '#6a9098') +
    `<g transform="translate(${centreX} ${centreY}) scale(${scale})"><path d="M-44 -24q20 -24 42 -18q6 20 -10 28q-2 20 -16 24q-18 -10 -16 -34ZM14 -6q22 -8 34 4q-2 28 -20 34q-14 -14 -14 -38Z" fill="#b8a470" opacity=".8"/><circle r="62" fill="url(#round)"/><ellipse rx="72" ry="16" fill="none" stroke="#c09a50" stroke-width="5" transform="rotate(-18)"/></g>`
  );
};
/** Draws a small wooden soldier that stands for troops on a map. */
export const pawn = (x: number, y: number, z: number, color: string) =>
  lathe(x, y, z, color, [
    [0.13, 0],
    [0.13, 0.06],
    [0.06, 0.12],
    [0.05, 0.26],
    [0.09, 0.3],
    [0.04, 0.4],
  ]);
/** Draws a closed chest with a golden lock. */
export const chest = (x: number, z: number, width: number, color = '#7a4a2a') =>
  box(x, 0, z, width, 0.45, 0.6, color) +
  box(x - 0.03, 0.45, z - 0.03, width + 0.06, 0.2, 0.66, shade(color, 1.1)) +
  box(x + width / 2 - 0.08, 0.34, z - 0.05, 0.16, 0.2, 0.04, '#d8a848');
/** Draws an anvil on a wooden block. */
export const anvil = (x: number, z: number) =>
  lathe(
    x,
    0,
    z,
    '#7a5234',
    [
      [0.42, 0],
      [0.38, 0.55],
    ],
    { hoops: [[0.4, 0.15]] },
  ) +
  shape(
    wall(z - 0.1),
    [
      [-0.24, 0.56],
      [0.24, 0.56],
      [0.15, 0.68],
      [0.17, 0.78],
      [0.42, 0.86],
      [0.42, 1],
      [-0.4, 1],
      [-0.78, 0.96],
      [-0.42, 0.82],
      [-0.17, 0.78],
      [-0.13, 0.68],
    ].map(([a, b]) => [x + a, b]),
    '#7b8694',
  ) +
  shape(
    ground(1),
    [
      [x - 0.78, z - 0.1],
      [x - 0.4, z - 0.2],
      [x + 0.42, z - 0.2],
      [x + 0.42, z + 0.15],
      [x - 0.4, z + 0.15],
    ],
    '#b4bfca',
  );
/** Draws a cauldron that hangs at the height `y` above a small fire. */
export const cauldron = (x: number, z: number, y = 0.35) =>
  flame(x, 0.02, z, 0.5, 2.5) +
  lathe(
    x,
    y,
    z,
    '#4a4a52',
    [
      [0.2, 0],
      [0.42, 0.15],
      [0.48, 0.38],
      [0.4, 0.6],
      [0.46, 0.68],
    ],
    { top: '#a87c3c' },
  );
