import { COLORS, tone } from '../draw/colors';
import {
  interpolate,
  card,
  chance,
  type Face,
  joined,
  drawOnWall,
  outlined,
  type Parts,
  type Point,
  project,
  range,
  solid,
} from './slant';
import { type Axis, beams, box, withDrawing, flag, gable, rock, round } from './solids';
import { shape, stroke } from './walls';

/** The functions below draw things that stand around buildings. `x` and `y` are the position on the plot. */
export const smoke = (x: number, y: number, z: number, c = '#f3eee4', k = 1) =>
  card(
    x,
    y,
    z,
    30,
    `<g transform="scale(${k})" opacity=".72" fill="${c}">` +
      [
        [0, -4, 3],
        [3, -9, 4.4],
        [7, -16, 5.6],
        [14, -22, 6.6],
        [23, -26, 4.5],
      ]
        .map(([a, b, r]) => `<circle cx="${a}" cy="${b}" r="${r}"/>`)
        .join('') +
      '</g>',
  );
export const fire = (x: number, y: number, z: number, s = 1) =>
  card(
    x,
    y,
    z,
    16 * s,
    `<g transform="scale(${s})"><circle cy="-7" r="17" fill="url(#glow)"/>` +
      shape('M-6 0q-4 -7 1 -12q1 4 3 4q-1 -7 4 -11q0 6 4 9q3 4 0 10Z', '#f0752a') +
      '<path d="M-3 0q-2 -5 2 -9q4 5 3 9Z" fill="#ffe07a"/></g>',
  );
export const chimney = (
  x: number,
  y: number,
  z: number,
  h = 20,
  c = COLORS.dark,
  w = 8,
  s: (x: number, y: number, z: number) => Parts = smoke,
): Parts => [
  box(x, y, z, w, w, h, c, { make: 'brick' }),
  box(x - 1.2, y - 1.2, z + h, w + 2.4, w + 2.4, 3, c),
  s(x + w / 2, y + w / 2, z + h + 3),
];
export const barrel = (x: number, y: number, z = 0, c = COLORS.wood) =>
  joined([
    round(x, y, z, 3.6, 4.5, 5, c),
    withDrawing(
      round(x, y, z + 5, 4.5, 3.6, 5, c, { top: tone(c, 0.6) }),
      [x, y, z],
      stroke('M-4.9 0q4.9 4.4 9.8 0M-4.9 -6q4.9 4.4 9.8 0', COLORS.iron, 1.3),
    ),
  ]);
export const crate = (x: number, y: number, z = 0, s = 9, c = COLORS.wood) =>
  box(x, y, z, s, s, s, c, {
    left: stroke(`M1 -1L${s - 1} ${1 - s}M1 ${1 - s}L${s - 1} -1`, tone(c, 0.65), 1.2),
    right: stroke(`M1 -1L${s - 1} ${1 - s}`, tone(c, 0.5), 1.2),
  });
export const sack = (x: number, y: number, z = 0, c = '#d9c08c') =>
  card(x, y, z, 9, shape('M-4.5 0q-2 -6 2.6 -8l-1.4 -3h6.6l-1.4 3q4.6 2 2.6 8Z', c));
export const wheel = (x: number, y: number, r = 5) =>
  card(
    x,
    y,
    0,
    r * 2,
    `<circle cy="${-r}" r="${r}" fill="${COLORS.beam}" stroke="${COLORS.ink}" stroke-width="1.2"/>` +
      stroke(`M0 0V${-2 * r}M${-r} ${-r}h${2 * r}`, tone(COLORS.wood, 1.2), 1.1),
    'left',
  );
export const cart = (x: number, y: number, load: string): Parts => [
  box(x, y, 5, 20, 11, 5, COLORS.wood, { make: 'plank' }),
  wheel(x + 4, y + 12),
  wheel(x + 16, y + 12),
  range(3).map((i) => rock(x + 5 + i * 5, y + 5.5, 4, 5, load, 10)),
  beams([
    [
      [x + 20, y + 3, 6],
      [x + 29, y + 3, 3],
    ],
    [
      [x + 20, y + 9, 6],
      [x + 29, y + 9, 3],
    ],
  ]),
];
export const log = (x: number, y: number, z: number, len: number, r = 4, axis: Axis = 'x') => {
  const ring = (t: number): Point[] =>
      range(9).map((i) => {
        const a = i * 0.698,
          b = Math.cos(a) * r,
          h = z + r + Math.sin(a) * r;
        return axis === 'x' ? [x + t, y + b, h] : [x + b, y + t, h];
      }),
    A = ring(0),
    B = ring(len),
    s = solid(
      [...range(9).map((i) => [A[i], A[(i + 1) % 9], B[(i + 1) % 9], B[i]]), { points: B, color: '#e8c48c' }],
      COLORS.beam,
      { smooth: true },
    );
  s.svg += drawOnWall(
    axis === 'x' ? 'right' : 'left',
    axis === 'x' ? [x + len, y, z + r] : [x, y + len, z + r],
    `<circle r="${r}" fill="#e8c48c" stroke="${COLORS.ink}"/><circle r="${r * 0.5}" fill="none" stroke="${COLORS.wood}"/>`,
  );
  return s;
};
export const logs = (x: number, y: number, n: number, len: number, axis: Axis = 'x', r = 4) =>
  range(n).map((k) =>
    range(n - k).map((i) =>
      axis === 'x'
        ? log(x, y + r + (i * 2 + k) * r, k * r * 1.7, len, r)
        : log(x + r + (i * 2 + k) * r, y, k * r * 1.7, len, r, 'y'),
    ),
  );
export const fence = (x: number, y: number, len: number, axis: Axis = 'x', h = 8) => {
  const at = (t: number, z: number): Point => (axis === 'x' ? [x + t, y, z] : [x, y + t, z]),
    n = Math.round(len / 11);
  return range(n).map((i) =>
    beams(
      [
        [at((i * len) / n, h * 0.45), at(((i + 1) * len) / n, h * 0.45)],
        [at((i * len) / n, h * 0.85), at(((i + 1) * len) / n, h * 0.85)],
        [at((i * len) / n, 0), at((i * len) / n, h + 1.5)],
        ...(i === n - 1 ? [[at(len, 0), at(len, h + 1.5)]] : []),
      ],
      COLORS.wood,
      1.8,
    ),
  );
};
export const stakes = (x: number, y: number, len: number, axis: Axis = 'x', h = 17, c = COLORS.wood) =>
  range(Math.round(len / 5)).map((i) => {
    const [a, b] = axis === 'x' ? [x + i * 5 + 2.5, y] : [x, y + i * 5 + 2.5],
      k = h + chance(i + x) * 3;
    return [round(a, b, 0, 2.6, 2.6, k, c, { sides: 6 }), round(a, b, k, 2.6, 0, 4.5, tone(c, 1.2), { sides: 6 })];
  });
export const tree = (x: number, y: number, s = 1, c = COLORS.leaf) =>
  card(
    x,
    y,
    0,
    30 * s,
    `<g transform="scale(${s})"><ellipse cx="6" cy="1" rx="12" ry="4" fill="#20122b" opacity=".28"/>` +
      shape('M-2 0v-9h4v9Z', COLORS.beam) +
      [
        [0, -8, 11, 13],
        [0, -15, 9, 12],
        [0, -22, 6.5, 11],
      ]
        .map(
          ([, b, w, h]) =>
            shape(`M${-w} ${b}L0 ${b - h}L${w} ${b}Q0 ${b + 4} ${-w} ${b}Z`, c) +
            `<path d="M1 ${b + 1.6}L1 ${b - h + 3}L${w - 1} ${b}Z" fill="#20122b" opacity=".22"/>`,
        )
        .join('') +
      '</g>',
  );
export const bush = (x: number, y: number, s = 1, c = COLORS.leaf) =>
  card(
    x,
    y,
    0,
    9 * s,
    `<g transform="scale(${s})">` +
      shape('M-8 0q-4 -6 2 -8q2 -6 7 -3q7 -1 6 5q4 4 0 6Z', c) +
      '<path d="M1 0q5 -3 4 -8q5 2 3 7Z" fill="#20122b" opacity=".2"/></g>',
  );
export const folk = (x: number, y: number, c = COLORS.blue, spear?: boolean) =>
  card(
    x,
    y,
    0,
    16,
    '<ellipse cx="2" rx="5" ry="2" fill="#20122b" opacity=".3"/>' +
      (spear ? stroke('M5 1V-19', COLORS.ink, 2) + shape('M3.4 -18l1.6 -5l1.6 5Z', '#e8edf2', 0.8) : '') +
      shape('M-3.4 0l.6 -9q2.8 -2 5.6 0l.6 9Z', c) +
      `<circle cy="-11.5" r="3" fill="${spear ? '#cfd6de' : '#eec49a'}" stroke="${COLORS.ink}"/>`,
  );
export const tent = (x: number, y: number, w: number, d: number, h: number, c: string, axis: Axis = 'y') => [
  gable(x, y, 1, w, d, h, c, {
    axis,
    over: 0,
    rows: 1,
    wall: c,
    trim: COLORS.cloth,
    gable: shape(
      `M${(axis === 'y' ? w : d) * 0.3} 0L${(axis === 'y' ? w : d) / 2} ${-h * 0.72}L${(axis === 'y' ? w : d) * 0.7} 0Z`,
      '#3a2733',
    ),
  }),
];
export const pavilion = (x: number, y: number, r: number, c: string, b = c) => [
  round(x, y, 0, r, r, r * 0.9, [c, COLORS.cloth], { sides: 12 }),
  round(x, y, r * 0.9, r * 1.16, 0, r * 1.25, [c, COLORS.cloth], { sides: 12 }),
  card(x, y + r, 0, r, shape(`M-3 -1L0 ${-r * 0.85}L4 1Z`, '#3a2733')),
  flag(x, y, r * 2.1, b, 13),
];
export const stall = (x: number, y: number, w: number, c: string, goods: string[], d = 20) => [
  box(x, y + 4, 0, w, d - 6, 8, COLORS.wood, {
    make: 'plank',
    top: range(Math.floor(w / 5) * 2)
      .map(
        (i) =>
          `<circle cx="${3.5 + (i >> 1) * 5}" cy="${3.5 + (i % 2) * 5}" r="2.5" fill="${goods[i % goods.length]}" stroke="${COLORS.ink}" stroke-width=".8"/>`,
      )
      .join(''),
  }),
  beams([
    [
      [x, y + d, 0],
      [x, y + d, 19],
    ],
    [
      [x + w, y + d, 0],
      [x + w, y + d, 19],
    ],
    [
      [x + w, y, 0],
      [x + w, y, 26],
    ],
  ]),
  solid(
    [
      ...range(6).map((i): Face => ({
        points: [
          [x - 2 + (i * (w + 4)) / 6, y + d + 3, 18],
          [x - 2 + ((i + 1) * (w + 4)) / 6, y + d + 3, 18],
          [x - 2 + ((i + 1) * (w + 4)) / 6, y - 2, 29],
          [x - 2 + (i * (w + 4)) / 6, y - 2, 29],
        ],
        color: i % 2 ? COLORS.cloth : c,
      })),
      [
        [x - 2, y - 2, 17],
        [x + w + 2, y - 2, 17],
        [x + w + 2, y + d + 3, 17],
      ],
    ],
    c,
  ),
];
export const scaffold = (x: number, y: number, w: number, d: number, h: number) =>
  [0, 1].map((k) => {
    const at = (t: number, z: number): Point => (k ? [x + w, y + d - t, z] : [x + t, y + d, z]),
      s = k ? d : w,
      n = Math.max(1, Math.round(s / 22));
    return beams(
      [
        ...range(n + 1).map((i) => [at((i * s) / n, 0), at((i * s) / n, h + 4)]),
        ...range(Math.floor(h / 16)).map((i) => [at(-2, (i + 1) * 16), at(s + 2, (i + 1) * 16)]),
        [at(0, 2), at(s / n, 16)],
      ],
      COLORS.wood,
      2,
    );
  });
export const crane = (x: number, y: number, h = 50, load = COLORS.rock, reach = 24) => [
  beams(
    [
      [
        [x, y, 0],
        [x, y, h],
      ],
      [
        [x - 8, y, 0],
        [x, y, 16],
      ],
      [
        [x + 8, y, 0],
        [x, y, 16],
      ],
    ],
    COLORS.wood,
    3.4,
  ),
  beams(
    [
      [
        [x - 8, y + 8, h - 5],
        [x, y, h],
        [x + reach * 0.5, y - reach * 0.5, h + 7],
      ],
      [
        [x, y, h - 16],
        [x + reach * 0.3, y - reach * 0.3, h + 4],
      ],
    ],
    COLORS.wood,
    2.8,
  ),
  card(
    x + reach * 0.5,
    y - reach * 0.5,
    h - 21,
    26,
    stroke('M0 -28V-9', COLORS.ink, 1.3) +
      shape('M-6 -9l6 -3l6 3v8l-6 3l-6 -3Z', load) +
      stroke('M-6 -9l6 3l6 -3M0 -6v8', COLORS.ink, 0.9),
  ),
];
export const coins = (x: number, y: number, n: number) =>
  range(n).map((i) =>
    round(x, y, i * 2.2, 4.6, 4.6, 2.2, i % 2 ? COLORS.gold : tone(COLORS.gold, 1.25), { sides: 12 }),
  );
export const pillars = (
  x: number,
  y: number,
  z: number,
  n: number,
  step: number,
  h: number,
  axis: Axis = 'x',
  c = COLORS.plaster,
) =>
  range(n).map((i) => {
    const [a, b] = axis === 'x' ? [x + i * step, y] : [x, y + i * step];
    return [
      box(a - 3, b - 3, z, 6, 6, 2, c),
      round(a, b, z + 2, 2.6, 2.2, h - 4, c),
      box(a - 3, b - 3, z + h - 2, 6, 6, 2, c),
    ];
  });
// An amphitheatre: rings of seats around a floor of sand, drawn from back to front.
export const bowl = (x: number, y: number, rings: number[][], c: string, banner: string, storeys: number) => {
  const n = 20,
    at = (i: number, r: number, z: number): Point => [
      x + Math.cos((i / n) * 2 * Math.PI) * r,
      y + Math.sin((i / n) * 2 * Math.PI) * r,
      z,
    ],
    pieces: [number, string][] = [],
    [outer, , rim] = rings[0],
    inner = rings[rings.length - 1][1],
    floor = round(x, y, 0, inner, inner, 1, COLORS.sand);
  for (const i of range(n))
    rings.forEach(([r, q, h], k) => {
      const [a, b, e, f] = [at(i, r, 0), at(i + 1, r, 0), at(i + 1, q, 0), at(i, q, 0)],
        up = (p: Point): Point => [p[0], p[1], h],
        s = solid(
          [
            [a, b, up(b), up(a)],
            [e, f, up(f), up(e)],
            { points: [up(a), up(b), up(e), up(f)], color: k === 1 && i % 4 === 1 ? banner : c },
          ],
          k ? tone(c, 1.25) : c,
        ).svg,
        m = at(i + 0.5, r, 0);
      const hole =
        !k && m[0] + m[1] > x + y + 4
          ? range(storeys)
              .map((v) => {
                const z = (v * h) / storeys + 2,
                  t = h / storeys - 5,
                  p = (u: number, w: number) =>
                    project(...interpolate<Point>([a[0], a[1], z + w * t], [b[0], b[1], z + w * t], u));
                return outlined(
                  [p(0.25, 0), p(0.75, 0), p(0.75, 0.7), p(0.5, 1), p(0.25, 0.7)],
                  v || i !== 2 ? '#4b3440' : COLORS.beam,
                );
              })
              .join('')
          : '';
      pieces.push([m[0] + m[1] + (m[0] + m[1] > x + y ? -k : k) * 0.01, s + hole]);
    });
  return {
    points: range(12).flatMap((i) =>
      [0, rim].map((z): Point => [x + Math.cos(i * 0.524) * outer, y + Math.sin(i * 0.524) * outer, z]),
    ),
    svg:
      floor.svg +
      [folk(x - 7, y + 2, COLORS.blue, true), folk(x + 6, y - 3, COLORS.red, true)].map((p) => p.svg).join('') +
      pieces
        .sort((a, b) => a[0] - b[0])
        .map((v) => v[1])
        .join(''),
  };
};
