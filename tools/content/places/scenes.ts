/*
 * Builds the catalogue of backgrounds by name, and draws six of them itself as lists of SVG
 * strings. A place is plain data (its colours and mood) plus a `draw` that runs when the picture
 * is needed. `room` and `opening` read the shared mood as they run, so the stage has to be set
 * with the mood of the place before `draw` is called. Drawings such as `ridge` and `motes` also
 * take numbers from the shared `chance`, so adding, removing or moving such a call changes the
 * random shapes that follow it. Places imported from other modules are spread in first, so a place
 * with the same key here replaces them.
 */
import { shade } from '../draw/ink';
import {
  anvil,
  barrel,
  bench,
  chest,
  column,
  forge,
  globe,
  hearth,
  hoard,
  mug,
  stall,
  table,
  throne,
} from './furniture';
import { arm, banner, books, bunting, jugs, rack, scrolls, shelf, spokes } from './hangings';
import { brazier, candle, motes, shaft, torch } from './light';
import { ridge, sky } from './sky';
import { opening } from './windows';
import { beams, room } from './room';
import {
  arch,
  both,
  box,
  dot,
  each,
  type Flat,
  ground,
  lathe,
  type Mood,
  range,
  rect,
  ring,
  shape,
  side,
  tiles,
  wall,
} from './stage';
import { SOLDIER_PLACES } from './soldierPlaces';
import { SOLEMN_PLACES } from './solemnPlaces';
import { WILDS } from './wilds';

/**
 * `Partial` makes every value of the mood optional, and `haze` and `ink` are then declared again
 * to make them required. So a place may leave out `eye` or `far`, as the tavern does, but not its
 * two colours.
 */
export interface Place extends Partial<Mood> {
  haze: string;
  /**
   * `opening` strokes the outer and inner edges of its frames in this colour, so it must stand out
   * against the trims that a place chooses.
   */
  ink: string;
  /**
   * A new list of SVG strings for each call. Nothing sorts the list by depth: a thing that stands
   * nearer to the viewer must simply come later in it.
   */
  draw(): string[];
}

/**
 * The places behind windows. `haze` and `ink` are the colours of far and of near things. All lengths are in metres; x
 * is 0 in the middle. `draw` lists its drawings from the back to the front, as later ones cover earlier ones.
 */
export const PLACES: Record<string, Place> = {
  ...WILDS,
  ...SOLDIER_PLACES,
  ...SOLEMN_PLACES,
  tavern: {
    haze: '#a86a3a',
    ink: '#2a1710',
    /** A timber room at dusk: a hearth at the back, a bar with barrels at the right, tables, and a chandelier. */
    draw() {
      // `dusk` is built once and shown in both windows, so they share one set of mountains. It is
      // measured in pixels of the picture, not in metres: with a foot of 350 and a height of 70,
      // the peaks lie between y 311.5 (0.55 of the height) and 280. `opening` clips it to the
      // window.
      const halfWidth = 6,
        ceiling = 4.4,
        backWall = 14,
        dusk = sky('#3f4a78', '#a8707c', '#e8a860') + ridge(350, 70, '#5a5070', 16);
      // The `visibleShare` of 0 is kept, because `room` replaces only a missing value by 0.16 for
      // the back wall. Heights have to agree by hand: mugs on the bar stand at 1.1, the height of
      // its box, and the candles of the chandelier at 3.45, which is the foot of the disc at 3.35
      // plus its thickness of 0.1. The back window is 2.8 wide, so 4 columns put an upright bar
      // every 0.7, and the one bar across lies at 1.3 + 0.8 = 2.1.
      return [
        room({
          half: halfWidth,
          high: ceiling,
          deep: backWall,
          floor: '#8a5c3a',
          walls: '#c49a66',
          roof: '#6e482c',
          wood: true,
          visibleShare: 0,
        }),
        each([-6, -2.4, 2.2, 5.8], (x) => box(x, 0, backWall - 0.1, 0.24, ceiling, 0.1, '#6a4228')),
        box(-halfWidth, 2.9, backWall - 0.12, 2 * halfWidth, 0.22, 0.12, '#6a4228'),
        opening(wall(backWall), rect(-1.5, 1.3, 1.3, 2.6), dusk, '#6a4228', 4),
        opening(side(-halfWidth), rect(9.2, 11.2, 1.5, 2.9), dusk, '#6a4228', 3),
        hearth(-5, backWall - 0.8),
        banner(wall(backWall), 3.9, 2.75, 0.9, 1.5, '#3d5f86'),
        shelf(side(halfWidth), 8.4, 13.4, 1.5, 3.6, 3, jugs(['#6f9a7a', '#a86a3c', '#d8b068', '#4f7488'])),
        each([13, 11.9, 10.8, 9.7, 8.6], (z) => barrel(halfWidth - 0.5, z)),
        // the bar, with mugs on it
        box(3.9, 0, 8.2, 0.7, 1.1, 5, '#80522f'),
        each([11.4, 9.5, 8.8], (z) => mug(4.25, 1.1, z)),
        beams(halfWidth, ceiling, backWall, '#6a4428'),
        each(
          [
            [-5.7, 9.8],
            [-5, 7],
          ],
          ([x, z]) =>
            table(x, z, 1.9, 1) +
            candle(x + 0.9, 0.9, z + 0.5) +
            mug(x + 0.4, 0.89, z + 0.3) +
            mug(x + 1.5, 0.89, z + 0.4) +
            bench(x, z - 0.6, 1.9),
        ),
        // the chandelier: two ropes, a wooden disc and five candles
        both((sign) =>
          shape(
            wall(9),
            [
              [sign * 0.9, 3.4],
              [sign * 0.88, 3.4],
              [0, 4.2],
            ],
            '#3a2418',
          ),
        ),
        lathe(0, 3.35, 9, '#6a4428', [
          [1, 0],
          [1, 0.1],
        ]),
        each([-0.9, -0.45, 0, 0.45, 0.9], (x) => candle(x, 3.45, 9)),
        both((sign) => barrel(sign * 3.1, 3.9)),
        motes(30, '#ffd890'),
      ];
    },
  },
  smithy: {
    haze: '#7a4638',
    ink: '#1c1216',
    /** A smithy with the forge at the back right, an anvil at the left, weapons on the walls, and an open gate. */
    draw() {
      // The snowy ridge comes first, as the farther one. The second has its foot lower in the
      // picture, at 385 instead of 360, and its land covers that of the first from y 384 down.
      const halfWidth = 6.2,
        ceiling = 4.8,
        backWall = 14,
        view = sky('#7f9cb4', '#c8c4b0') + ridge(360, 110, '#7d8ea0', 14, '#e8ecec') + ridge(385, 50, '#667a72', 12);
      // The gate begins at height 0, and `framePath` leaves the floor side of a frame open if the
      // first point of the outline is below 0.05. The patch of light starts exactly at the gate's
      // two sides on the back wall and drifts right as it comes 3 m nearer. In the right barrel,
      // `place` is -1, 0 and 1: 0 counts as false and gives the upright spear in the middle, while
      // the axes at 4.2 and 4.6 lean by -0.15 and 0.15. These weapons follow the barrel in the
      // list, as they would otherwise be covered by it. The two posts at z 3.8 are centred on x
      // -2.97 and 2.97.
      return [
        room({ half: halfWidth, high: ceiling, deep: backWall, floor: '#64524c', walls: '#7c6a62', roof: '#523a2e' }),
        opening(wall(backWall), arch(-4.9, -2.5, 0, 3.2), view, '#a8988a'),
        // light that falls through the gate
        shape(
          ground(0),
          [
            [-4.9, backWall],
            [-2.5, backWall],
            [-0.9, 11],
            [-3.6, 11],
          ],
          '#a89a90',
          0,
        ),
        each([-0.9, 0.3, 1.5], (x) => arm(wall(backWall), 'shield', x, 2, 1.05)),
        rack(side(-halfWidth), 8.2, 13, ['sword', 'axe', 'spear', 'sword', 'spear', 'axe', 'sword']),
        forge(2.6, backWall - 3),
        beams(halfWidth, ceiling, backWall, '#5a3e2c', 3),
        // hammers that hang from a beam
        each(
          [-1.5, -0.9, 1.1, 1.7],
          (x) =>
            shape(wall(9.6), rect(x - 0.03, x + 0.03, 3.3, 4.4), '#7a5230') +
            shape(
              wall(9.6),
              [
                [x - 0.2, 3.12],
                [x + 0.12, 3.08],
                [x + 0.2, 3.22],
                [x + 0.12, 3.36],
                [x - 0.2, 3.32],
              ],
              '#7b8694',
            ),
        ),
        anvil(-3.6, 8.4),
        barrel(-4.9, 8.2),
        barrel(4.4, 7.6),
        // weapons in the barrel at the right
        each([-1, 0, 1], (place) =>
          arm(wall(7.6), place ? 'axe' : 'spear', 4.4 + place * 0.2, 0.88, 0.75, place * 0.15),
        ),
        table(4.1, 5.8, 2, 0.8, '#70482e'),
        both((sign) => box(sign * 2.97 - 0.2, 0, 3.8, 0.4, 6, 0.1, '#5a4032')),
        motes(60, '#ffa850', 0.9),
      ];
    },
  },
  market: {
    haze: '#c9b48c',
    ink: '#3a2a20',
    far: 24,
    /** A market hall with six stalls along its sides, and a view of the town through a large arch. */
    draw() {
      // The four cloth colours are named because stalls, bunting and the roofs of the town share
      // them.
      const halfWidth = 6.4,
        ceiling = 5.4,
        backWall = 15,
        red = '#b0604c',
        blue = '#5c7c9c',
        green = '#5f8a62',
        gold = '#c89a44';
      // `view` is in pixels and serves the large arch and all six side windows. `house` is in
      // metres: its gable lies in the plane of the front wall, juts out 0.1 on both sides of the
      // 0.85 wide box and rises 0.7 above it.
      const view =
          sky('#86b4c8', '#cfdcd0', '#efe0b8') +
          ridge(350, 110, '#9fb4b8', 11, '#f4f2e6') +
          ridge(380, 55, '#8fa47c', 13),
        house = (x: number, z: number, h: number, c: string) =>
          box(x, 0, z, 0.85, h, 1, '#d8c098') +
          shape(
            wall(z),
            [
              [x - 0.1, h],
              [x + 0.95, h],
              [x + 0.43, h + 0.7],
            ],
            c,
          );
      // The town is part of the arch's view, so the clip of the opening cuts off what reaches past
      // the arch. Its houses start every 0.9, which leaves gaps of 0.05, and the remainders of `i`
      // vary them: distances 21 and 22, heights 1.5, 2 and 2.5, and a blue roof for 0, 3 and 6.
      // Sunlight enters only from the left wall, since its default direction runs to the right:
      // from height 4 at x -6.4 it meets the floor at -6.4 + 4 / 0.9, about -1.96, and 1.11
      // nearer. The stalls come later and cover part of it.
      return [
        room({ half: halfWidth, high: ceiling, deep: backWall, floor: '#c4a67c', walls: '#d8c39c', roof: '#8a6340' }),
        opening(
          wall(backWall),
          arch(-2.6, 2.6, 0, 4.6),
          view +
            each(range(0, 7), (i) =>
              house(-3 + i * 0.9, backWall + 6 + (i % 2), 1.5 + (i % 3) * 0.5, i % 3 ? red : blue),
            ) +
            tiles(ground(0), [-4, 4, 1], [backWall, backWall + 6, 1], '#c9b083'),
          '#e2d2ae',
        ),
        each(
          [13, 10.2, 7.4],
          (z) =>
            both((sign) =>
              opening(side(sign * halfWidth), arch(z - 1, z + 1, 1.2, 4.2), view, sign < 0 ? '#c0aa84' : '#e2d2ae'),
            ) + shaft(side(-halfWidth), z - 0.9, z + 0.9, 1.3, 4, { strength: 0.22 }),
        ),
        beams(halfWidth, ceiling, backWall, '#86603c', 2.8),
        bunting(5.6, 4.5, 9, [red, '#e0c070', blue]),
        each(
          [
            [12, gold, blue],
            [9.2, green, red],
            [6.5, red, green],
          ] as const,
          ([z, a, b]) => stall(-6.1, z, a) + stall(3.9, z, b),
        ),
        both((sign) => barrel(sign * 3.05, 3.9)),
      ];
    },
  },
  throne: {
    haze: '#b07c50',
    ink: '#2a1420',
    eye: 2.2,
    far: 30,
    /** A long hall with a carpet that leads to the throne, between columns, banners and braziers. */
    draw() {
      // This sky has no ridge, so it takes no random numbers. Its three colours lie at 0, 0.5 and
      // 1 of the height down to the horizon.
      const halfWidth = 7.4,
        ceiling = 9,
        backWall = 20,
        red = '#8c2f34',
        carpet = '#863a3a',
        view = sky('#e8c890', '#f0dcb0', '#e8b878');
      // Each step begins 0.5 farther back than the one below and is 0.5 less deep, so all three
      // end at z 19.8. Three steps of 0.22 give the 0.66 on which the throne stands; change these
      // together. The carpet climbs in pairs of an upright piece, on the front of a step, and a
      // flat one 0.001 above its top. Banners hang only at the columns at 14.2 and 10.4, as the
      // condition leaves out the farthest and the nearest pair.
      return [
        room({ half: halfWidth, high: ceiling, deep: backWall, floor: '#a08468', walls: '#a88c72', roof: '#5c3c34' }),
        // the round window in the back wall
        opening(wall(backWall), ring(0, 6.3, 1.5, 32), view, '#c8a468'),
        spokes(backWall, 6.3, 1.5, 4, 0.05, '#8a6444'),
        shape(wall(backWall), ring(0, 6.3, 0.5), '#c07a4c'),
        both(
          (sign) =>
            opening(wall(backWall), arch(sign * 4.6 - 0.8, sign * 4.6 + 0.8, 2.4, 7, true), view, '#b89a78', 2) +
            banner(wall(backWall - 0.1), sign * 2.6, 7, 1.3, 4, red) +
            each([17, 13, 9], (z) =>
              opening(
                side(sign * halfWidth),
                arch(z - 0.8, z + 0.8, 2.6, 7, true),
                view,
                sign < 0 ? '#a88c72' : '#c8a888',
                2,
              ),
            ),
        ),
        // the throne: three steps, the carpet over them, and the seat
        each([3.4, 2.7, 2], (w, i) => box(-w, i * 0.22, 16.4 + i * 0.5, 2 * w, 0.22, 3.4 - i * 0.5, '#b89c7c')),
        shape(ground(0.01), rect(-1.15, 1.15, 4.6, 16.4), carpet),
        both((sign) => shape(ground(0.02), rect(sign * 1.05, sign * 0.92, 4.6, 16.4), '#cfa254', 0.4)),
        each(
          [0, 1, 2],
          (i) =>
            shape(wall(16.4 + i * 0.5), rect(-1.15, 1.15, i * 0.22, i * 0.22 + 0.22), shade(carpet, 0.88), 0.6) +
            shape(ground(i * 0.22 + 0.221), rect(-1.15, 1.15, 16.4 + i * 0.5, 16.9 + i * 0.5), carpet, 0.6),
        ),
        throne(0.66, 17.7),
        each([17, 13, 9], (z) => shaft(side(-halfWidth), z - 0.7, z + 0.7, 2.8, 6.6, { strength: 0.26 })),
        each([18, 14.2, 10.4, 6.9], (z) =>
          both(
            (sign) =>
              column(sign * 5.2, z, ceiling, 0.42, '#b89c80') +
              (z < 18 && z > 7 ? banner(wall(z - 0.5), sign * 5.2, 6.2, 0.9, 2.3, red) : ''),
          ),
        ),
        both((sign) => brazier(sign * 3, 15.6, 1.3) + brazier(sign * 4, 8.4, 1.3)),
      ];
    },
  },
  treasury: {
    haze: '#86683e',
    ink: '#0c1622',
    far: 24,
    /** A vault with a round door at its end, between heaps of gold and chests. */
    draw() {
      // `ceiling` is where the side walls end and the vault begins, not the highest point: the
      // vault rises another 2.6, to 5.6 in the middle. `turn` is 10 degrees, so 18 pieces span the
      // half circle. The `scale` shrinks towards the middle at height 3, and 0.91 gives the inner
      // edge of a rib.
      const halfWidth = 5.4,
        ceiling = 3,
        backWall = 14,
        stone = '#6f8090',
        brass = '#c8a858';
      // A point of the round ceiling. The angle is 0 at the left wall and PI at the right one.
      const vault = (angle: number, scale = 1): Flat => [
          -Math.cos(angle) * halfWidth * scale,
          ceiling + Math.sin(angle) * 2.6 * scale,
        ],
        turn = Math.PI / 18,
        rib = (z: number) =>
          each(range(0, 18), (i) =>
            shape(
              wall(z),
              [vault(i * turn), vault((i + 1) * turn), vault((i + 1) * turn, 0.91), vault(i * turn, 0.91)],
              stone,
              0.7,
            ),
          ) + both((sign) => box(sign * (halfWidth - 0.25) - 0.25, 0, z, 0.5, ceiling, 0.5, stone));
      // No `roof` is passed, as the tiles on the curved surface take its place; there, the first
      // coordinate is the depth and the second the angle. The back wall of `room` stops at height
      // 3, so a shape of 19 points, both ends included, fills the half round above it. The discs
      // of the door shrink from 2.15 to 1.5, and the 12 bolts at radius 2 sit in the middle of the
      // outer rim, between 1.85 and 2.15. Its parts move nearer in small steps, from 0.1 to 0.25
      // before the wall.
      return [
        room({ half: halfWidth, high: ceiling, deep: backWall, floor: '#565c68', walls: '#4c5e74' }),
        tiles((z, angle) => [...vault(angle), z], [4, backWall, 1.3], [0, Math.PI, turn], '#3c4e66'),
        shape(
          wall(backWall),
          range(0, 19).map((i) => vault(i * turn)),
          '#4c5e74',
          0,
        ),
        each([13.4, 10.4, 7.4], rib),
        // the round door
        each(
          [
            [2.15, '#8a8474'],
            [1.85, '#a08a54'],
            [1.5, '#7c7464'],
          ] as const,
          ([r, c]) => shape(wall(backWall - 0.1), ring(0, 2.2, r, 32), c),
        ),
        each(ring(0, 2.2, 2, 12), ([x, y]) => dot(x, y, backWall - 0.15, 0.09, brass)),
        spokes(backWall - 0.2, 2.2, 1, 3, 0.06, brass),
        dot(0, 2.2, backWall - 0.25, 0.3, '#d8b868'),
        both((sign) => torch(sign * 3.3, 2.9, backWall - 0.1)),
        hoard(-4.2, 11.6, 1.6, 1.5),
        hoard(4.1, 11.8, 1.7, 1.3),
        chest(-3.4, 9.6, 1.1),
        chest(3, 9.8, 1.1),
        hoard(4.9, 8.6, 1.7, 1.7),
        hoard(-5, 8.3, 1.6, 1.4),
        arm(wall(8.2), 'sword', -4.6, 0.7, 1.1, 0.15),
        arm(wall(8.2), 'shield', 4.3, 0.1, 1.2),
        chest(-4.6, 6.6, 1.2),
        chest(3.7, 6.5, 1.3),
        both((sign) => hoard(sign * 3.2, 4, 0.9, 0.85)),
        motes(50, '#ffe090', 0.8),
      ];
    },
  },
  study: {
    haze: '#8f7d5c',
    ink: '#241a18',
    eye: 1.8,
    far: 22,
    /** A study with shelves of scrolls and books, and a table with letters, candles and a quill in front. */
    draw() {
      // The seal of a `letter` lies at the average of the four corners: x + 0.19 and z + 0.15 +
      // `turn` / 2. It is 0.01 above the paper, which lies at 0.92 like the foot of the candles
      // and the inkwell.
      const halfWidth = 5,
        ceiling = 3.9,
        backWall = 11.5,
        view =
          sky('#7c94c0', '#e0b8a4', '#f6d49c') +
          ridge(350, 90, '#8a8fae', 12, '#f0eaf0') +
          ridge(380, 40, '#6d7f86', 16);
      /** A sealed letter on the table. `turn` is how much farther back its right side lies. */
      const letter = (x: number, z: number, turn: number, seal = '#a83c34') =>
        shape(
          ground(0.92),
          [
            [x, z],
            [x + 0.42, z + turn],
            [x + 0.38, z + 0.3 + turn],
            [x - 0.04, z + 0.3],
          ],
          '#eee0b8',
          0.6,
        ) + dot(x + 0.19, 0.93, z + 0.15 + turn / 2, 0.045, seal, 0.5);
      // The window is in the back wall, so the light gets its own direction, which comes mostly
      // towards the viewer. From height 1.5 it lands at z 11.5 - 0.9 * 1.5 / 0.6 = 9.25, and from
      // 3.2 at 6.7. The default direction would bring it less than 1 m into the room. The table
      // follows later in the list, as it stands in front of the spot and has to cover it where
      // they overlap.
      return [
        room({
          half: halfWidth,
          high: ceiling,
          deep: backWall,
          floor: '#7a563a',
          walls: '#a89468',
          roof: '#5c4430',
          wood: true,
          visibleShare: 0.08,
        }),
        opening(wall(backWall), arch(-1.5, 1.5, 1.3, 3.5), view, '#6a4a30', 4),
        both((sign) =>
          shelf(
            wall(backWall - 0.1),
            sign * 3.4 - 1.1,
            sign * 3.4 + 1.1,
            0.2,
            3.2,
            5,
            sign < 0 ? scrolls : books(['#8c4a3c', '#4f6f7c', '#c09a58', '#6a4a5c']),
          ),
        ),
        each([9.6, 7.2], (z) => shelf(side(halfWidth), z - 1, z + 1, 0.2, 3.1, 5, scrolls)),
        banner(side(-halfWidth), 9.6, 3.3, 0.9, 2, '#39598c'),
        shaft(wall(backWall), -1.3, 1.3, 1.5, 3.2, { strength: 0.26, direction: [0.4, -0.6, -0.9] }),
        beams(halfWidth, ceiling, backWall, '#5c4430', 2.8),
        globe(3.1, 1.2, 8.6, 0.45),
        chest(-4.3, 8.4, 1.1),
        table(-3, 5.9, 6, 1.5, '#7c5434', 0.82),
        each(
          [
            [-2.4, 6.2, 0.04],
            [-1.7, 6.6, -0.05],
            [-0.5, 6.1, 0.02],
            [0.7, 6.5, 0.06],
            [1.5, 6.1, -0.04],
          ],
          ([x, z, turn], i) => letter(x, z, turn, i % 2 ? '#39598c' : '#a83c34'),
        ),
        both((sign) => candle(sign * 2.7, 0.92, 7)),
        // the inkwell with its quill
        lathe(0.3, 0.92, 6.9, '#3a4660', [
          [0.1, 0],
          [0.12, 0.08],
          [0.06, 0.16],
        ]),
        shape(
          wall(6.9),
          [
            [0.3, 1.05],
            [0.42, 1.5],
            [0.52, 1.62],
            [0.48, 1.4],
          ],
          '#f2ead6',
          0.6,
        ),
        motes(40, '#ffe6b0', 0.6),
      ];
    },
  },
};
