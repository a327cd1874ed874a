import { COLORS, tone } from '../draw/colors';
import { card, chance, drawOnWall, joined, type Part, type Parts, range } from './slant';
import { ball, beams, box, gable, pave, rock, round } from './solids';
import { bush, cart, crate, fence, folk, tree } from './things';
import { post } from './trades';
import { shape, stroke } from './walls';

/** Grass in the shape of the plot, with a drawing on it. */
const meadow = (drawing = ''): Part => ({
  flat: true,
  points: [],
  svg: drawOnWall(
    'top',
    [0, 0, 0],
    `<path d="M12 5Q50 8 88 5Q95 5 95 12Q92 50 95 88Q95 95 88 95Q50 92 12 95Q5 95 5 88Q8 50 5 12Q5 5 12 5Z" fill="${COLORS.leaf}" opacity=".16"/>${drawing}`,
  ),
});
/** Blades of grass, or flowers if there is a colour. */
export const tuft = (x: number, y: number, flower?: string) =>
  card(
    x,
    y,
    0,
    5,
    stroke('M-2.5 0l-1.4 -4M0 0v-5.4M2.5 0l1.4 -4', tone(COLORS.leaf, 0.9), 1.3) +
      (flower
        ? `<g fill="${flower}" stroke="${COLORS.ink}" stroke-width=".5"><circle cx="-3.9" cy="-4.6" r="1.7"/><circle cy="-6.6" r="1.8"/><circle cx="3.9" cy="-4.6" r="1.7"/></g>`
        : ''),
  );
/** A tree with a round crown. Its fruits have the given colour. */
export const fruitTree = (x: number, y: number, scale: number, fruit: string) =>
  card(
    x,
    y,
    0,
    28 * scale,
    `<g transform="scale(${scale})"><ellipse cx="5" cy="1" rx="12" ry="4" fill="${COLORS.shade}" opacity=".3"/>` +
      shape('M-2 1l.6 -11h2.8l.6 11Z', COLORS.beam, 1.2) +
      shape('M-8 -8q-6 -3 -4 -9q-1 -7 6 -8q5 -6 11 -1q7 0 7 7q4 6 -2 9q-3 5 -9 2q-5 4 -9 0Z', COLORS.leaf, 1.4) +
      `<path d="M-9 -14q-1 -7 6 -8q5 -5 9 -1q-9 0 -11 6q-3 1 -4 3Z" fill="${tone(COLORS.leaf, 1.35)}"/>` +
      `<path d="M1 -7q9 -1 10 -11q4 5 -1 9q-3 4 -9 2Z" fill="${COLORS.shade}" opacity=".2"/>` +
      [
        [-6, -12],
        [1, -18],
        [6, -12],
        [-1, -10],
        [7, -20],
      ]
        .map(
          ([left, top]) =>
            `<circle cx="${left}" cy="${top}" r="2.1" fill="${fruit}" stroke="${COLORS.ink}" stroke-width=".7"/>`,
        )
        .join('') +
      '</g>',
  );
/** A sheep that looks to the left. With `turned`, it looks to the right. */
export const sheep = (x: number, y: number, turned = false) =>
  card(
    x,
    y,
    0,
    11,
    `<g transform="scale(${turned ? -1 : 1} 1)"><ellipse cx="1" rx="9" ry="3" fill="${COLORS.shade}" opacity=".3"/>` +
      stroke('M-3.5 0v-4M4 0v-4', COLORS.ink, 1.9) +
      shape('M-6 -3q-3 -3 0 -5q1 -4 5 -3q4 -2 6 1q4 1 2 5q0 3 -4 2.600q-4 2 -9 -.6Z', '#f6efdf', 1.2) +
      shape('M-6 -10q-5 0 -5.600 4q2 3 5 1Z', '#574a45', 1) +
      '</g>',
  );
export const duck = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    7,
    shape('M-5 0q-1 -4 3 -4q5 1 7 -2q1 6 -4 6Z', '#f6efdf', 1) +
      `<circle cx="-4" cy="-5" r="2.300" fill="#4f7a52" stroke="${COLORS.ink}" stroke-width=".9"/>` +
      shape('M-6 -5.400l-3 1l3 .9Z', COLORS.gold, 0.6),
  );
export const reeds = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    14,
    stroke('M-4 0q0 -7 -3 -11M0 0v-14M4 0q0 -7 2 -10M7 0q0 -4 3 -7', tone(COLORS.leaf, 0.9), 1.6) +
      stroke('M0 -11v-4M-6.400 -9l-.8 -3', '#7a4f2c', 2.6),
  );
/** A stack of hay around a pole. */
export const haystack = (x: number, y: number, radius: number) => {
  const rings = [
    [0.88, 1, 0.35],
    [1, 0.86, 0.45],
    [0.86, 0.5, 0.5],
    [0.5, 0.1, 0.3],
  ];
  const heights = [0, 0.35, 0.8, 1.3].map((height) => height * radius);
  const straws = range(9).map((i) => {
    const left = (chance(i + x) - 0.5) * 1.7 * radius;
    const top = -(0.1 + chance(i + y) * 0.9) * radius;
    return `M${left.toFixed(1)} ${top.toFixed(1)}l${left > 0 ? 1 : -1} 4`;
  });
  return [
    joined(
      rings.map(([lower, upper, height], i) =>
        round(x, y, heights[i], radius * lower, radius * upper, radius * height, COLORS.thatch),
      ),
    ),
    card(x + 1, y + 1, 0, radius * 2, stroke(straws.join(''), tone(COLORS.thatch, 0.72), 1.1)),
    card(x, y, radius * 1.5, 8, post('M0 0v-5', 1.4)),
  ];
};

/** What is on the plots of the home city that cannot be built on yet. `look` changes the arrangement. */
export const COUNTRYSIDE = {
  grove: (look: number): Parts => [
    range(9).map((i) => {
      const u = 18 + (i % 3) * 30 + ((i * 7 + look * 5) % 11);
      const v = 14 + Math.floor(i / 3) * 30 + ((i * 5 + look * 3) % 13);
      if ((i + look) % 4 === 3) return rock(u, v, 7, 9);
      return (i * look) % 5 === 4 ? bush(u, v, 1) : tree(u, v, 0.9 + ((i + look) % 3) * 0.14);
    }),
  ],
  pasture: (): Parts => [
    meadow(),
    [fence(8, 8, 84), fence(8, 8, 84, 'y'), fence(8, 92, 84), fence(92, 8, 84, 'y')],
    beams(
      [
        [14, 14],
        [42, 14],
        [42, 34],
        [14, 34],
      ].map(([x, y]) => [
        [x, y, 0],
        [x, y, 14],
      ]),
    ),
    gable(12, 12, 14, 32, 24, 12, COLORS.thatch, { wall: COLORS.wood }),
    box(60, 18, 0, 22, 7, 5, COLORS.wood, { make: 'plank', top: `<path d="M2 2h18v3h-18Z" fill="${COLORS.water}"/>` }),
    sheep(30, 56),
    sheep(52, 44, true),
    sheep(66, 66),
    sheep(40, 78, true),
    sheep(78, 46),
    [tuft(22, 72), tuft(56, 82, '#f4d35e'), tuft(80, 80), tuft(48, 60)],
  ],
  pond: (): Parts => [
    meadow(
      `<path d="M30 22Q52 10 72 24Q92 36 84 58Q80 84 54 82Q30 88 20 66Q10 40 30 22Z" fill="${COLORS.sand}" stroke="${tone(COLORS.earth, 0.75)}" stroke-width="1.4"/>` +
        `<path d="M33 27Q52 16 69 29Q86 39 79 57Q75 78 54 77Q33 82 25 63Q16 42 33 27Z" fill="${COLORS.water}" stroke="${tone(COLORS.water, 0.6)}" stroke-width="1.6"/>` +
        `<path d="M36 31Q52 22 66 32Q54 30 42 38Q32 46 30 58Q24 42 36 31Z" fill="${tone(COLORS.water, 0.82)}"/>` +
        stroke('M48 50h12M56 56h8M40 62h10M60 42h7', '#e6f3f7', 1.6) +
        [
          [66, 66],
          [58, 70],
          [72, 58],
        ]
          .map(([x, y]) => `<circle cx="${x}" cy="${y}" r="3.2" fill="#6f9a4e" stroke="${tone(COLORS.leaf, 0.6)}"/>`)
          .join(''),
    ),
    range(4).map((i) => box(16 + i * 6, 50, 1, 5, 10, 2, COLORS.wood)),
    duck(50, 46),
    duck(62, 54),
    [reeds(78, 30), reeds(86, 44), reeds(34, 84), reeds(28, 24)],
    tree(14, 16, 1.1),
    bush(88, 82, 1),
    bush(84, 14, 0.8),
    rock(14, 82, 6, 7),
    rock(76, 84, 5, 6),
    tuft(52, 92, '#f2f0e6'),
  ],
  boulders: (): Parts => [
    meadow(),
    rock(38, 36, 23, 27),
    rock(70, 28, 16, 19, '#b8ad9c'),
    rock(26, 68, 12, 14, '#b8ad9c'),
    rock(62, 62, 9, 10),
    rock(82, 58, 6, 7),
    rock(46, 84, 5, 6),
    tree(14, 16, 1.05),
    tree(88, 16, 0.9),
    tree(12, 40, 0.8),
    bush(48, 66, 1),
    bush(84, 78, 0.9),
    [tuft(30, 84, '#f4d35e'), tuft(70, 82), tuft(60, 92, '#e8837a'), tuft(90, 42)],
  ],
  orchard: (): Parts => [
    meadow(`<g opacity=".2">${stroke('M12 34H88M12 62H88M12 90H88', COLORS.leaf, 6)}</g>`),
    range(9).map((i) => fruitTree(18 + (i % 3) * 31, 18 + Math.floor(i / 3) * 29, 0.98 + chance(i) * 0.12, '#d8473a')),
    card(86, 60, 0, 24, post('M-3 0L4 -24M3 2L10 -22', 1.3) + stroke('M-1 -5h6M1 -11h6M3 -17h6', COLORS.wood, 1.3)),
    [crate(38, 88, 0, 8), crate(50, 89, 0, 8)],
    [ball(41, 92, 8, 2, '#d8473a'), ball(45, 91, 8, 2, '#d8473a'), ball(54, 92, 8, 2, '#d8473a')],
    folk(68, 94, COLORS.green),
  ],
  hay: (): Parts => [
    pave('#dcc273', 5, stroke('M12 20H88M12 34H88M12 48H88M12 62H88M12 76H88', '#c4a552', 2.2)),
    haystack(28, 28, 12),
    haystack(62, 24, 10),
    haystack(26, 64, 10),
    cart(54, 58, COLORS.thatch),
    folk(46, 84, COLORS.red),
    card(49, 86, 0, 18, post('M2 0L6 -17', 1.2) + stroke('M3 -20q0 4 3 4q3 0 3 -3M6 -16v-5', COLORS.iron, 1.2)),
    fence(6, 96, 60),
  ],
};
