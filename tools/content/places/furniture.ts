import { shade } from '../draw/ink';
import { pennant } from './hangings';
import { fire, flame, glow } from './light';
import { bush } from './outside';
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

// The functions below draw furniture. `x` and `z` are its position on the floor.

export const column = (x: number, z: number, h: number, r: number, c: string) =>
  lathe(
    x,
    0,
    z,
    c,
    [
      [r * 1.5, 0],
      [r * 1.5, 0.25],
      [r * 1.1, 0.4],
      [r, 0.5],
      [r * 0.88, h - 0.6],
      [r * 1.1, h - 0.5],
      [r * 1.5, h - 0.2],
      [r * 1.5, h],
    ],
    {
      hoops: [
        [r * 1.05, 0.45],
        [r * 0.9, h - 0.6],
      ],
    },
  );
export const barrel = (x: number, z: number, c = '#8a5a34', y = 0, k = 1) =>
  lathe(
    x,
    y,
    z,
    c,
    [
      [0.3 * k, 0],
      [0.37 * k, 0.25 * k],
      [0.39 * k, 0.45 * k],
      [0.37 * k, 0.65 * k],
      [0.3 * k, 0.9 * k],
    ],
    {
      hoops: [
        [0.36 * k, 0.2 * k],
        [0.36 * k, 0.7 * k],
      ],
    },
  );
export const table = (x: number, z: number, w: number, d: number, c = '#8a5c38', h = 0.8) =>
  each(
    [
      [0, d - 0.12],
      [w - 0.12, d - 0.12],
      [0, 0],
      [w - 0.12, 0],
    ],
    ([a, b]) => box(x + a, 0, z + b, 0.12, h, 0.12, shade(c, 0.8)),
  ) + box(x - 0.08, h, z - 0.08, w + 0.16, 0.09, d + 0.16, c);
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
export const bench = (x: number, z: number, w: number) =>
  both((k) => box(x + w / 2 + k * (w / 2 - 0.2) - 0.05, 0, z + 0.1, 0.1, 0.45, 0.1, '#6a4228')) +
  box(x, 0.45, z, w, 0.07, 0.32, '#7a5032');
export const crate = (x: number, y: number, z: number, c: string) =>
  box(x, y, z, 0.48, 0.16, 1, '#8a6038') +
  each(range(0, 8), (j) => dot(x + 0.09 + (j % 4) * 0.1, y + 0.18 + (j > 3 ? 0.07 : 0), z + 0.2, 0.07, c));
export const stall = (x: number, z: number, c: string) =>
  both((k) => box(x + 1.05 + k * 1.05, 0, z + 1.5, 0.1, 2.6, 0.1, '#80582f')) +
  box(x, 0, z, 2.2, 0.85, 1.3, '#a87a48') +
  each(['#c8543c', '#d8a03c', '#7f9a4c', '#c8543c'], (f, i) => crate(x + 0.05 + i * 0.54, 0.85, z + 0.1, f)) +
  each(range(0, 6), (i) => {
    const a = x - 0.2 + i * 0.43,
      cloth = i % 2 ? '#eadcb8' : c;
    return (
      shape((u, v) => [u, 2.75 - v * 0.5, z + 1.6 - v * 1.9], rect(a, a + 0.43, 0, 1), cloth, 0.8) +
      shape(
        wall(z - 0.3),
        [
          [a, 2.25],
          [a + 0.43, 2.25],
          [a + 0.43, 2.08],
          [a + 0.215, 1.98],
          [a, 2.08],
        ],
        shade(cloth, 0.9),
        0.8,
      )
    );
  });
export const tent = (x: number, z: number, w: number, h: number, c: string) => {
  const m = x + w / 2,
    k = x < 0 ? 1 : -1,
    front = (pts: Flat[], c: string, line = 1) =>
      shape(
        wall(z),
        pts.map(([u, v]) => [m + u * w, v * h]),
        c,
        line,
      );
  return (
    shape((u, v) => [m + (k * v * w) / 2, h - v * h, z + u], rect(0, w, 0, 1), shade(c, x < 0 ? 0.6 : 0.95)) +
    front(
      [
        [-0.5, 0],
        [0.5, 0],
        [0, 1],
      ],
      c,
    ) +
    front(
      [
        [0, 1],
        [0.5, 0],
        [0.2, 0],
      ],
      shade(c, 0.8),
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
      shade(c, 1.15),
      0.7,
    ) +
    box(m - 0.03, h, z, 0.06, 0.5, 0.06, '#4a3424') +
    pennant(m, h + 0.5, z, 0.5, '#a8483c')
  );
};
export const hoard = (x: number, z: number, w: number, h: number) => {
  const top = (t: number) => h * Math.max(0, 1 - t * t) ** 0.8;
  return (
    shape(
      wall(z),
      range(-10, 11).map((i) => [x + (i / 10) * w, top(i / 10) * (0.94 + chance() * 0.12)]),
      '#b8842e',
    ) +
    each(range(0, w * h * 70), () => {
      const t = (chance() * 2 - 1) * 0.9;
      return dot(
        x + t * w,
        top(t) * chance() * 0.9 + 0.03,
        z,
        0.075,
        pick(['#e8b84c', '#d09a38', '#f4d070']),
        0.45,
        '#6a4418',
      );
    }) +
    glow(x, h * 0.6, z, w * 2, '#ffc048', 0.4)
  );
};
export const hearth = (x: number, z: number) =>
  box(x, 0, z, 2.7, 1.9, 0.8, '#94846f') +
  shape(wall(z), arch(x + 0.5, x + 2.2, 0, 1.4), '#3a1c12') +
  box(x - 0.2, 1.9, z - 0.1, 3.1, 0.18, 0.9, '#6a4228') +
  fire(x + 1.35, z, 0.85) +
  each([0.2, 0.7, 2.3], (a) =>
    lathe(x + a, 2.08, z + 0.3, '#6f8a84', [
      [0.1, 0],
      [0.14, 0.15],
      [0.07, 0.3],
      [0.09, 0.36],
    ]),
  );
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
  both((k) => box(k * 0.8 - 0.12, y, z, 0.24, 1.05, 0.8, '#d8ac58'));
export const altar = (z: number) =>
  each([2.6, 2.1, 1.6], (r, i) =>
    lathe(0, i * 0.2, z, '#d2c8c2', [
      [r, 0],
      [r, 0.2],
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
export const globe = (x: number, y: number, z: number, r: number) => {
  const [a, b] = project([x, y, z]),
    k = (r * scaleAt(z)) / 62;
  return (
    lathe(x, 0, z, '#7a5234', [
      [0.4, 0],
      [0.1, 0.12],
      [0.07, y - r - 0.1],
      [0.2, y - r + 0.05],
    ]) +
    dot(x, y, z, r, '#6a9098') +
    `<g transform="translate(${a} ${b}) scale(${k})"><path d="M-44 -24q20 -24 42 -18q6 20 -10 28q-2 20 -16 24q-18 -10 -16 -34ZM14 -6q22 -8 34 4q-2 28 -20 34q-14 -14 -14 -38Z" fill="#b8a470" opacity=".8"/><circle r="62" fill="url(#round)"/><ellipse rx="72" ry="16" fill="none" stroke="#c09a50" stroke-width="5" transform="rotate(-18)"/></g>`
  );
};
export const pawn = (x: number, y: number, z: number, c: string) =>
  lathe(x, y, z, c, [
    [0.13, 0],
    [0.13, 0.06],
    [0.06, 0.12],
    [0.05, 0.26],
    [0.09, 0.3],
    [0.04, 0.4],
  ]);
export const chest = (x: number, z: number, w: number, c = '#7a4a2a') =>
  box(x, 0, z, w, 0.45, 0.6, c) +
  box(x - 0.03, 0.45, z - 0.03, w + 0.06, 0.2, 0.66, shade(c, 1.1)) +
  box(x + w / 2 - 0.08, 0.34, z - 0.05, 0.16, 0.2, 0.04, '#d8a848');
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
