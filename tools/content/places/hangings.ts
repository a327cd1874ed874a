import { shade } from '../draw/ink';
import { chance, each, type Flat, pick, range, rect, ring, shape, type Surface, wall } from './stage';

// The functions below draw flat things on walls: banners, weapons, and shelves with their contents.

export const banner = (on: Surface, u: number, y: number, w: number, h: number, c: string, sign = '#e0b860') =>
  shape(
    on,
    [
      [u - w / 2, y],
      [u + w / 2, y],
      [u + w / 2, y - h],
      [u, y - h + w * 0.35],
      [u - w / 2, y - h],
    ],
    c,
  ) +
  shape(
    on,
    [
      [u + w * 0.18, y],
      [u + w / 2, y],
      [u + w / 2, y - h],
      [u + w * 0.18, y - h + w * 0.22],
    ],
    shade(c, 0.8),
    0,
  ) +
  shape(
    on,
    [
      [u, y - h * 0.25],
      [u + w * 0.26, y - h * 0.44],
      [u, y - h * 0.63],
      [u - w * 0.26, y - h * 0.44],
    ],
    sign,
    0.6,
  ) +
  shape(on, ring(u, y - h * 0.44, w * 0.1, 10), c, 0.6) +
  shape(on, rect(u - w * 0.6, u + w * 0.6, y - 0.05, y + 0.06), '#b98a42');
export const pennant = (x: number, y: number, z: number, w: number, c: string) =>
  shape(
    wall(z),
    [
      [x, y],
      [x + w, y - w * 0.2],
      [x + w * 0.7, y - w * 0.38],
      [x + w, y - w * 0.6],
      [x, y - w * 0.62],
    ],
    c,
    0.8,
  );
export const bunting = (x: number, y: number, z: number, cs: string[]) =>
  each(range(0, 15), (i) => {
    const u = -x + (i * x) / 7,
      v = y - 0.7 * Math.sin((i / 14) * Math.PI);
    return shape(
      wall(z),
      [
        [u - 0.25, v],
        [u + 0.25, v],
        [u, v - 0.5],
      ],
      cs[i % cs.length],
      0.8,
    );
  });
export const spokes = (z: number, y: number, r: number, n: number, w: number, c: string) =>
  each(range(0, n), (i) => {
    const a = (i / n) * Math.PI,
      s = Math.sin(a),
      k = Math.cos(a);
    return shape(
      wall(z),
      [
        [-w, -r],
        [w, -r],
        [w, r],
        [-w, r],
      ].map(([u, v]): Flat => [u * k - v * s, y + u * s + v * k]),
      c,
      0.6,
    );
  });
type Arm = [color: string, points: Flat[]][];
const ARMS: Record<string, Arm> = {
  sword: [
    [
      '#b8c2cc',
      [
        [-0.04, 0.3],
        [0.04, 0.3],
        [0.04, 1.1],
        [0, 1.2],
        [-0.04, 1.1],
      ],
    ],
    ['#c99a48', rect(-0.15, 0.15, 0.25, 0.31)],
    ['#5a3a26', rect(-0.03, 0.03, 0, 0.25)],
  ],
  spear: [
    ['#8a6236', rect(-0.02, 0.02, 0, 1.7)],
    [
      '#b8c2cc',
      [
        [-0.07, 1.7],
        [0, 2.05],
        [0.07, 1.7],
        [0, 1.62],
      ],
    ],
  ],
  axe: [
    ['#7a5230', rect(-0.025, 0.025, 0, 1.2)],
    [
      '#aeb8c2',
      [
        [0.02, 0.85],
        [0.3, 0.75],
        [0.34, 1],
        [0.28, 1.22],
        [0.02, 1.08],
      ],
    ],
  ],
  shield: [
    [
      '#c99a48',
      [
        [-0.34, 0.8],
        [0.34, 0.8],
        [0.32, 0.35],
        [0, 0],
        [-0.32, 0.35],
      ],
    ],
    [
      '#8c3a34',
      [
        [-0.27, 0.74],
        [0.27, 0.74],
        [0.25, 0.38],
        [0, 0.1],
        [-0.25, 0.38],
      ],
    ],
  ],
};
export const arm = (on: Surface, kind: string, u: number, y: number, k = 1, lean = 0) =>
  each(ARMS[kind], ([c, pts]) =>
    shape(
      on,
      pts.map(([a, b]): Flat => [u + (a + b * lean) * k, y + b * k]),
      c,
      0.8,
    ),
  );
export const rack = (on: Surface, u0: number, u1: number, list: string[]) =>
  each([0.5, 1.25], (y) => shape(on, rect(u0, u1, y, y + 0.1), '#6a4428')) +
  each(list, (k, i) => arm(on, k, u0 + ((i + 0.5) * (u1 - u0)) / list.length, 0.18, 1.05));
export const shelf = (
  on: Surface,
  u0: number,
  u1: number,
  y0: number,
  y1: number,
  rows: number,
  fill: Filling,
  c = '#6b4630',
) => {
  const h = (y1 - y0) / rows;
  return (
    shape(on, rect(u0, u1, y0, y1), shade(c, 0.5)) +
    each(range(0, rows), (r) => {
      let s = '',
        u = u0 + 0.06;
      while (u < u1 - 0.16) {
        const [w, t] = fill(on, u, y0 + r * h + 0.05, h - 0.12);
        s += t;
        u += w;
      }
      return s + shape(on, rect(u0, u1, y0 + r * h - 0.02, y0 + r * h + 0.05), c, 0.8);
    }) +
    each([u0, u1], (u) => shape(on, rect(u - 0.06, u + 0.06, y0, y1 + 0.05), shade(c, 1.1))) +
    shape(on, rect(u0 - 0.12, u1 + 0.12, y1, y1 + 0.12), shade(c, 1.2))
  );
};
/**
 * Draws one thing on a shelf at the position `u`. Returns its width, after which the next thing follows, and its
 * drawing.
 */
type Filling = (on: Surface, u: number, y: number, height: number) => [width: number, drawing: string];
export const books =
  (cs: string[]): Filling =>
  (on, u, y, h) => {
    const w = 0.1 + chance() * 0.1;
    return chance() < 0.1
      ? [0.2, '']
      : [w, shape(on, rect(u, u + w, y, y + h * (0.65 + chance() * 0.3)), pick(cs), 0.6)];
  };
export const jugs =
  (cs: string[]): Filling =>
  (on, u, y, h) => {
    const w = 0.18 + chance() * 0.08,
      k = Math.min(h * 0.9, 0.5);
    return [
      w + 0.08,
      shape(
        on,
        [
          [u, y],
          [u + w, y],
          [u + w, y + k * 0.55],
          [u + w * 0.65, y + k * 0.7],
          [u + w * 0.65, y + k],
          [u + w * 0.35, y + k],
          [u + w * 0.35, y + k * 0.7],
          [u, y + k * 0.55],
        ],
        pick(cs),
        0.7,
      ),
    ];
  };
export const scrolls: Filling = (on, u, y) => [
  0.28,
  each(
    chance() < 0.55
      ? [
          [0.13, 0.12],
          [0.27, 0.33],
        ]
      : [[0.13, 0.12]],
    ([a, b]) =>
      shape(on, ring(u + a, y + b, 0.12, 12), pick(['#d9c08c', '#c8aa74', '#e2cfa2']), 0.7) +
      shape(on, ring(u + a, y + b, 0.05, 8), '#9a7c50', 0.4),
  ),
];
