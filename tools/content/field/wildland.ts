import { COLORS, tone } from '../draw/colors';
import { duck, reeds, tuft } from '../buildings/countryside';
import { card, chance, drawOnWall, type Part, type Parts, range } from '../buildings/slant';
import { rock } from '../buildings/solids';
import { bush, tree } from '../buildings/things';
import { stroke } from '../buildings/walls';

// What is on open land that nobody uses: old trees, copses, rocks, ponds and flowers.

/** Colours of broadleaved trees. */
export const LEAVES = ['#7b9a48', '#6f9148', '#86994a', '#65883f'];

type Circle = [x: number, y: number, radius: number];
const circles = (list: Circle[], fill: string, growth = 0): string =>
  `<g fill="${fill}">${list.map(([x, y, radius]) => `<circle cx="${x}" cy="${y}" r="${radius + growth}"/>`).join('')}</g>`;

/** A round crown of leaves: from the shaded leaves at the lower right to the lit ones at the upper left. */
const crown = (leaves: Circle[], color: string): string => {
  const moved = (dx: number, dy: number, share: number) =>
    leaves.map(([x, y, radius]): Circle => [x + dx * radius, y + dy * radius, radius * share]);
  return (
    circles(leaves, COLORS.ink, 1.5) +
    circles(leaves, tone(color, 0.78)) +
    circles(moved(-0.12, -0.16, 0.84), color) +
    circles(moved(-0.34, -0.42, 0.42), tone(color, 1.22))
  );
};

/** A broadleaved tree, about 40 units high with the scale 1. */
export const leafyTree = (x: number, y: number, scale: number, color = LEAVES[0]): Part =>
  card(
    x,
    y,
    0,
    40 * scale,
    `<g transform="scale(${scale})"><ellipse cx="8" cy="1" rx="19" ry="6" fill="${COLORS.shade}" opacity=".28"/>` +
      `<path d="M-5 2Q-2 -4 -2.5 -14H3Q2.5 -4 6 2Q1 0 -5 2Z" fill="${COLORS.beam}" stroke="${COLORS.ink}" stroke-width="1.3"/>` +
      crown(
        [
          [10, -16, 8],
          [-10, -16, 8.5],
          [0, -14, 7],
          [12, -25, 7.5],
          [-11, -26, 8],
          [1, -25, 10],
          [-3, -34, 8],
          [6, -32, 7],
        ],
        color,
      ) +
      '</g>',
  );

/** Flowers of one colour in a long drift across the plot, with single ones beside it. */
const drift = (color: string, seed: number): Parts =>
  range(46).map((i) => {
    const along = chance(i + seed);
    const across = (chance(i * 3 + seed) - 0.5) * (chance(i * 7 + seed) - 0.2) * 70;
    const [x, y] = [12 + along * 76 + across * 0.5, 88 - along * 70 + Math.sin(along * 5) * 10 + across];
    const size = 1.3 + chance(i * 5 + seed);
    return card(
      x,
      y,
      0,
      4,
      i % 7 === 0
        ? stroke('M-2.5 0l-1.4 -4M0 0v-5.4M2.5 0l1.4 -4', tone(COLORS.leaf, 0.9), 1.2)
        : `<ellipse cx=".8" cy=".7" rx="${size * 1.2}" ry="${size}" fill="#56703a" opacity=".5"/><ellipse rx="${size * 1.2}" ry="${size}" fill="${color}"/>`,
    );
  });

/** The shore of the pond, on the ground of a plot. */
const WATER = 'M42 66Q60 36 98 44Q138 34 158 66Q182 92 164 124Q150 160 112 154Q80 168 56 142Q24 118 42 66Z';

/** Things on one cell, on a plot of 100 by 100. */
export const WILD: Record<string, () => Parts> = {
  oak: () => [leafyTree(48, 54, 1.9, LEAVES[1]), bush(80, 60, 0.9), tuft(30, 74), rock(34, 82, 5, 6)],
  oaks: () => [leafyTree(32, 36, 1.35, LEAVES[2]), leafyTree(72, 50, 1.5), bush(44, 72, 1), tuft(80, 86), tuft(20, 66)],
  copse: () => [
    [leafyTree(22, 26, 1.1, LEAVES[3]), leafyTree(56, 12, 1.2, LEAVES[1]), leafyTree(14, 58, 1.15)],
    [leafyTree(50, 46, 1.35, LEAVES[2]), leafyTree(86, 36, 1, LEAVES[1]), leafyTree(40, 84, 1.05, LEAVES[3])],
    [bush(76, 70, 1), bush(64, 92, 0.8), bush(16, 84, 0.8)],
  ],
  boulders: () => [
    [rock(42, 42, 16, 17), rock(66, 50, 10, 11, '#b8ad9c'), rock(46, 70, 7, 8), rock(78, 68, 4, 5)],
    [bush(28, 58, 0.9), tuft(62, 78), tuft(30, 80, '#f4d35e'), tuft(84, 52)],
  ],
  poppies: () => [drift('#dd7350', 3), tuft(40, 30)],
  daisies: () => [drift('#fbf3dc', 8), tuft(70, 70)],
  bluebells: () => [drift('#a58fce', 5), bush(26, 34, 0.8)],
};

/** Things on two cells in each direction, on a plot of 200 by 200. */
export const WIDE_WILD: Record<string, () => Parts> = {
  grove: () => [
    range(24).map((i) => {
      const [column, row] = [i % 5, Math.floor(i / 5)];
      const [x, y] = [24 + column * 37 + 20 * chance(i), 20 + row * 37 + 20 * chance(i + 50)];
      // The corners of the plot stay free, so that the grove is round.
      const isInGrove = Math.hypot(x - 100, y - 100) < 96;
      if (!isInGrove) return bush(x, y, 0.9);
      const size = 1 + 0.4 * chance(i + 9);
      return i % 6 === 2 ? tree(x, y, size * 1.5, '#54784c') : leafyTree(x, y, size, LEAVES[i % LEAVES.length]);
    }),
  ],
  pond: () => [
    {
      flat: true,
      points: [],
      svg: drawOnWall(
        'top',
        [0, 0, 0],
        `<path d="${WATER}" fill="#c3ab74" stroke="#c3ab74" stroke-width="17" stroke-linejoin="round" opacity=".5"/>` +
          `<path d="${WATER}" fill="#a98f5c" stroke="${tone(COLORS.earth, 0.6)}" stroke-width="6"/>` +
          `<g transform="translate(3 4)"><path d="${WATER}" fill="#84b6b8" stroke="#d5e6e0" stroke-width="1.6"/></g>` +
          `<g transform="translate(32 32) scale(.7)"><path d="${WATER}" fill="#6fa5ad"/></g>` +
          stroke('M84 84h22M92 92h14M110 116h20M74 108h14M128 84h12', '#cfe4e4', 2),
      ),
    },
    [duck(96, 100), duck(114, 90)],
    [reeds(50, 60), reeds(62, 48), reeds(44, 76), reeds(166, 110), reeds(160, 128), reeds(150, 144)],
    [leafyTree(28, 40, 1.15, LEAVES[2]), bush(20, 76, 1.1), bush(170, 60, 1), rock(76, 168, 8, 9), rock(94, 170, 5, 6)],
    [tuft(130, 172), tuft(180, 96), tuft(30, 130, '#fbf3dc')],
  ],
};
