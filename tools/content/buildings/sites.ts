/*
 * Holds the drawings of the sites as functions that build lists of parts from blocks, round
 * bodies, beams and flat cards. `drawSite` picks a function by the site's name, calls it with a
 * banner colour and passes the result to `drawParts`. Lists may be nested, since `Parts` allows
 * it. Nothing aligns the parts with each other: a part that stands on another repeats its height
 * as a number, so a change of one height means changing the parts above it too.
 */
import { clearing } from './cities';
import { COLORS, tone } from '../draw/colors';
import { card, drawOnWall, type Parts, type Point, range } from './slant';
import { beams, box, cone, flag, hip, rock, round } from './solids';
import { bush, crate, fire, folk, log, stakes, tent, tree } from './things';
import { mine } from './trades';
import { arch, door, shape, shield, stroke } from './walls';

/** Stones on the ground. Each one has a position and a radius. */
const rubble = (list: [number, number, number?][], color: string) =>
  list.map(([x, y, r = 4]) => rock(x, y, r, r * 1.1, color));
/**
 * The same lines are drawn twice, 4 wide in ink and then 2 wide in a light colour, which leaves an
 * outline of 1 on each side. `angle` is in degrees and turns the bone about its middle, which lies
 * at `x`, `y`.
 */
const bone = (x: number, y: number, angle = 0) =>
  card(
    x,
    y,
    0,
    4,
    `<g transform="rotate(${angle})">` +
      stroke('M-5 0H5M-5 -1.500v3M5 -1.500v3', COLORS.ink, 4) +
      stroke('M-5 0H5M-5 -1.500v3M5 -1.500v3', '#f4ecd8', 2) +
      '</g>',
  );
/**
 * The drawing stands on 0,0 and is scaled from there, so a skull of any size keeps its foot on the
 * ground at `x`, `y`.
 */
const skull = (x: number, y: number, scale = 1) =>
  card(
    x,
    y,
    0,
    9,
    `<g transform="scale(${scale})">` +
      shape('M-4 0v-3q-4 -3 -2 -8q6 -6 12 0q2 5 -2 8v3Z', '#f4ecd8') +
      `<circle cx="-2" cy="-6" r="1.8" fill="${COLORS.ink}"/><circle cx="3.5" cy="-6" r="1.8" fill="${COLORS.ink}"/></g>`,
  );

/** The sites of the field maps, each on a plot of 100 by 100. `banner` is the colour of the owner's banner. */
export const SITES = {
  // `drawSite` falls back to this key for a name it does not find, so the key has to stay. Two of
  // the three tents keep the colour of cloth whoever the owner is.
  camp: (banner: string): Parts => [
    clearing(44),
    tent(18, 22, 28, 32, 25, banner),
    tent(60, 14, 24, 28, 21, COLORS.cloth),
    tent(12, 64, 22, 24, 18, COLORS.cloth),
    fire(62, 64, 0, 1.2),
    log(52, 84, 0, 20, 3.4),
    log(82, 56, 0, 20, 3.4, 'y'),
    flag(52, 20, 0, banner, 44),
    folk(44, 80, banner),
    folk(78, 84, banner, true),
    crate(88, 40),
  ],
  // The gate is one line over two posts at x 39 and 63, with the shield at 51, halfway between
  // them. The tower is stacked by numbers: its legs lean inwards up to 44, the platform fills 44
  // to 48, the parapet 48 to 57, and posts carry on to 67, where the roof begins. The roof's tip
  // is at 67 + 19 = 86 above 42,42, so the flag starts at 85 to leave no gap.
  outpost: (banner: string): Parts => [
    clearing(48),
    stakes(10, 10, 80),
    stakes(10, 12, 78, 'y'),
    stakes(12, 90, 26),
    stakes(64, 90, 26),
    stakes(90, 12, 78, 'y'),
    beams(
      [
        [
          [39, 90, 0],
          [39, 90, 27],
          [63, 90, 27],
          [63, 90, 0],
        ],
      ],
      COLORS.wood,
      4,
    ),
    card(51, 90, 24, 8, shield(0, 2, banner, 6)),
    beams(
      [
        [
          [28, 28, 0],
          [31, 31, 44],
        ],
        [
          [56, 28, 0],
          [53, 31, 44],
        ],
        [
          [28, 56, 0],
          [31, 53, 44],
        ],
        [
          [56, 56, 0],
          [53, 53, 44],
        ],
        [
          [28, 56, 4],
          [53, 53, 40],
        ],
        [
          [56, 56, 4],
          [54, 32, 40],
        ],
      ],
      COLORS.wood,
      3.4,
    ),
    box(26, 26, 44, 32, 32, 4, COLORS.wood, { make: 'plank' }),
    box(28, 28, 48, 28, 28, 9, COLORS.wood, { make: 'plank' }),
    folk(42, 42, banner, true),
    hip(27, 27, 67, 30, 30, 19, banner),
    beams(
      [
        [
          [28, 56, 57],
          [28, 56, 67],
        ],
        [
          [56, 56, 57],
          [56, 56, 67],
        ],
        [
          [56, 28, 57],
          [56, 28, 67],
        ],
      ],
      COLORS.wood,
      2.6,
    ),
    flag(42, 42, 85, banner, 20),
    tent(62, 58, 20, 22, 16, COLORS.cloth),
    fire(36, 74, 0, 0.8),
  ],
  'gold mine': (banner: string): Parts => [
    clearing(47, '#b39a70'),
    rock(40, 28, 33, 50, '#a48f74'),
    rock(74, 26, 18, 30, '#b09a7c'),
    rock(14, 48, 13, 22, '#b09a7c'),
    [
      [58, 40, 26],
      [50, 52, 34],
      [70, 44, 12],
      [24, 60, 10],
      [76, 42, 20],
    ].map(([x, y, z]) =>
      card(
        x,
        y,
        z,
        8,
        shape('M-5 0l2 -6l5 -2l4 5l-3 5Z', COLORS.gold) + '<path d="M-2 -5l3 -1.500l1 2Z" fill="#fff6cf"/>',
      ),
    ),
    mine(28, 58, COLORS.gold),
    rubble(
      [
        [70, 70, 7],
        [80, 64, 5],
        [78, 76, 5],
      ],
      COLORS.gold,
    ),
    flag(86, 46, 0, banner, 36),
    folk(66, 88, COLORS.blue),
  ],
  // Ignores the banner that `drawSite` passes. The two steps of the floor are 4 and 3 high, so
  // columns start at 7. Only the columns at x 26 and 44 in the back row carry the beam: they end
  // at 7 + 38 = 45, its lower side. The others have different heights or places and stand free.
  ruin: (): Parts => [
    clearing(45, '#9a946a'),
    box(16, 16, 0, 66, 58, 4, '#bdb49c'),
    box(20, 20, 4, 58, 50, 3, '#c9c0a8'),
    [
      [26, 26, 38],
      [44, 26, 38],
      [62, 26, 26],
      [26, 44, 30],
      [26, 62, 12],
      [74, 26, 12],
      [66, 62, 20],
    ].map(([x, y, height]) => [
      round(x, y, 7, 4.6, 4, height, COLORS.plaster, { top: COLORS.stone }),
      box(x - 5, y - 5, 7, 10, 10, 3, COLORS.stone),
    ]),
    box(20, 20, 45, 32, 11, 7, COLORS.stone, { left: stroke('M3 -3h26', COLORS.dark, 1.4) }),
    log(44, 54, 7, 22, 4.5),
    rubble(
      [
        [78, 82, 6],
        [60, 88, 5],
        [88, 60, 5],
        [34, 84, 7],
      ],
      COLORS.stone,
    ),
    bush(20, 74, 1),
    bush(84, 36, 0.9),
    bush(46, 40, 0.7),
    tree(12, 16, 1),
    card(52, 44, 7, 14, shape('M-5 0l1 -10l3 -3l2 2l3 -1l1 12Z', COLORS.dark)),
    card(30, 32, 30, 12, stroke('M0 -14q-5 8 1 13q5 7 -1 15', COLORS.leaf, 2.4)),
  ],
  // Takes no banner either. The upper teeth follow the arch of the mouth: the outer two start at
  // -29 and are 10 long, the inner two start at -35 and are 13 long. The eyes need a definition
  // with the id `glow` in the finished picture. For the two horns, `side` multiplies only the
  // horizontal numbers, so -1 gives the mirror image of 1.
  lair: (): Parts => [
    clearing(46, '#7d6b5c'),
    rock(40, 30, 36, 56, '#6f6270'),
    rock(74, 20, 18, 44, '#7a6c78'),
    rock(14, 56, 15, 40, '#7a6c78'),
    card(
      58,
      60,
      0,
      34,
      shape('M-24 2q-5 -30 16 -38q28 -2 32 34q-10 8 -24 8t-24 -4Z', '#17121c', 1.8) +
        [-17, -8, 2, 11]
          .map((u, i) =>
            shape(`M${u} ${-29 - (i % 3 ? 6 : 0)}l4 ${i % 3 ? 13 : 10}l5 ${i % 3 ? -13 : -10}Z`, '#efe4cc', 1.1),
          )
          .join('') +
        [-16, -4, 8].map((u) => shape(`M${u} 5l4 -9l5 9Z`, '#efe4cc', 1.1)).join('') +
        [
          [-8, -12],
          [7, -11],
        ]
          .map(
            ([u, v]) =>
              `<circle cx="${u}" cy="${v}" r="8" fill="url(#glow)"/>` +
              shape(`M${u - 4} ${v - 2}q5 -1 8 3q-6 3 -8 -3Z`, '#ffdf5a', 0.8),
          )
          .join(''),
    ),
    [
      [24, 82, -1],
      [88, 42, 1],
    ].map(([x, y, side]) =>
      card(
        x,
        y,
        0,
        26,
        shape(`M${-5 * side} 0q${-8 * side} -20 ${7 * side} -34q${-3 * side} 18 ${5 * side} 34Z`, '#e8dcc0', 1.4),
      ),
    ),
    skull(50, 92, 1.2),
    skull(84, 76),
    skull(60, 94, 0.8),
    bone(72, 88, 20),
    bone(40, 96, -30),
    bone(92, 62, 50),
  ],
  // The round bodies follow each other without gaps, at 0, 9, 57 and 63, up to the floor at 70
  // where the fire burns. Posts reach 92, just into the roof that starts at 91. Its tip is at 116,
  // so the flag at 113 is rooted in it. Each post is a part of its own, which gives it its own
  // place in the depth order around the fire. The rungs of the ladder move back by 1 for every 6
  // upwards, close to the lean of its rails.
  watchtower: (banner: string): Parts => [
    clearing(36),
    rock(30, 44, 9, 8),
    rock(74, 40, 8, 7),
    round(50, 50, 0, 20, 17, 9, COLORS.dark),
    round(50, 50, 9, 15, 12, 48, COLORS.stone),
    card(50, 63, 9, 14, door(-5, 10, 14)),
    card(50, 62, 30, 30, arch(-2, 4, 5, 10, '#3a2d3c') + arch(1, 22, 5, 10, '#ffdc7c')),
    round(50, 50, 57, 13, 19, 6, COLORS.wood),
    round(50, 50, 63, 19, 19, 7, COLORS.wood),
    [
      [36, 50],
      [50, 66],
      [66, 50],
      [50, 36],
    ].map(([x, y]) =>
      beams(
        [
          [
            [x, y, 70],
            [x, y, 92],
          ],
        ],
        COLORS.wood,
        3,
      ),
    ),
    fire(50, 50, 70, 1.1),
    cone(50, 50, 91, 16, 25, banner),
    flag(50, 50, 113, banner, 18),
    beams(
      [
        [
          [58, 72, 0],
          [58, 66, 40],
        ],
        [
          [66, 70, 0],
          [66, 64, 40],
        ],
        ...range(6).map((i): Point[] => [
          [58, 71 - i, 6 + i * 6],
          [66, 69 - i, 6 + i * 6],
        ]),
      ],
      COLORS.wood,
      1.8,
    ),
    folk(32, 70, banner, true),
    bush(70, 74, 0.8),
  ],
  // The river lies flat on the ground and runs along y, while the bridge crosses it along x. It
  // has no corners, as `flat` alone puts it below the rest.
  bridge: (banner: string): Parts => [
    {
      flat: true,
      points: [],
      svg: drawOnWall(
        'top',
        [0, 0, 0],
        '<path d="M26 -6Q34 40 24 106H78Q70 50 76 -6Z" fill="#b99f6a"/><path d="M31 -6Q39 40 29 106H73Q65 50 71 -6Z" fill="#5f93ad" stroke="#2f4f66" stroke-width="1.6"/>' +
          stroke('M44 4v12M56 14v14M40 78v14M58 82v16M49 92v10', '#cfe6ee', 2),
      ),
    },
    range(12).map((i) => {
      // Half a wave of a sine makes the road rise and fall. Adding 0.5 measures at the middle of a
      // section, so both halves match: sections 0 and 11 are about 11.2 high, 5 and 6 about 18.9.
      const heightAt = (section: number): number => 10 + 9 * Math.sin(((section + 0.5) / 12) * Math.PI);
      // Twelve sections of 9 reach from -4 to 104, the same 108 that the card with the arches
      // spans. Both side walls stand on the road block, which ends at y 64 like the front wall;
      // the arches at 64.5 lie just before it.
      return [
        box(-4 + i * 9, 34, 0, 9, 30, heightAt(i), COLORS.stone),
        box(-4 + i * 9, 34, heightAt(i), 9, 4, 6, COLORS.stone),
        box(-4 + i * 9, 60, heightAt(i), 9, 4, 6, tone(COLORS.stone, 1.2)),
      ];
    }),
    card(
      -4,
      64.5,
      0,
      12,
      [30, 54].map((u) => arch(u, 0, 21, 14, '#2f4f66') + stroke(`M${u + 3} -1h14`, '#8fbccd', 1.6)).join(''),
      'left',
      108,
    ),
    [
      [2, 68],
      [98, 68],
      [2, 30],
      [98, 30],
    ].map(([x, y]) => [
      box(x - 6, y - 6, 0, 12, 12, 28, COLORS.stone, { make: 'brick' }),
      hip(x - 6, y - 6, 28, 12, 12, 12, banner, 0, 2),
    ]),
    folk(50, 50, banner, true),
  ],
};
