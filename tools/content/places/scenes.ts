import { shade } from '../draw/ink';
import {
  altar,
  anvil,
  barrel,
  bench,
  cauldron,
  chest,
  column,
  forge,
  globe,
  hearth,
  hoard,
  mug,
  pawn,
  stall,
  table,
  tent,
  throne,
  urn,
} from './furniture';
import { arm, banner, books, bunting, jugs, pennant, rack, scrolls, shelf, spokes } from './hangings';
import { brazier, candle, fire, glow, motes, shaft, torch } from './light';
import { earth, opening, ridge, sky } from './outside';
import { beams, room } from './room';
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
  type Mood,
  pick,
  range,
  rect,
  ring,
  shape,
  side,
  type Surface,
  tiles,
  wall,
} from './stage';
import { WILDS } from './wilds';

export interface Place extends Partial<Mood> {
  haze: string;
  ink: string;
  draw(): string[];
}

// Parts of the temple and the library. `sign` is -1 at the left and 1 at the right.

/** Distance of the end of the temple from the viewer. */
const TEMPLE_LENGTH = 19;
/** Distance of the temple's columns from its middle. */
const COLUMN_X = 4.7;

/** The sun above two ranges of mountains. */
const sunrise = (distance: number): string =>
  sky('#6f90c4', '#d0b4cc', '#fcd4a4') +
  glow(0, 3.6, distance, 9, '#fff0c8', 0.7) +
  '<circle cx="667" cy="262" r="46" fill="#fbeccb"/>' +
  ridge(350, 120, '#a7a6c0', 9, '#f2ecee') +
  ridge(372, 60, '#8f97ac', 11);

/** A row of columns at each side, with two beams on it. */
const templeColumns = (): string =>
  each([18, 15, 12, 9, 6.4], (z) => both((sign) => column(sign * COLUMN_X, z, 6, 0.42, '#d6ccc6'))) +
  both(
    (sign) =>
      box(sign * COLUMN_X - 0.6, 6, 5.6, 1.2, 0.7, 13.2, '#cfc4c0') +
      box(sign * COLUMN_X - 0.8, 6.7, 5.6, 1.6, 0.3, 13.4, '#d8cec8'),
  );

/** A bowl of fire, two banners on the columns, and an urn at the entrance. */
const templeDecoration = (sign: number): string =>
  brazier(sign * 3.6, 10.5, 1, 0.9) +
  each([16.5, 10.5], (z) => banner(wall(z), sign * COLUMN_X, 5.6, 0.8, 2.6, '#5c78a4')) +
  urn(sign * 3.1, 4);

const BOOK_COLORS = ['#8c4a3c', '#4f6f7c', '#c09a58', '#5f7a58', '#6a4a5c', '#a87850'];

/** A bookshelf at the back wall, and two at the side wall. */
const bookshelves = (sign: number, halfWidth: number, backWall: number): string =>
  shelf(wall(backWall - 0.1), sign * 4 - 1.5, sign * 4 + 1.5, 0.1, 5, 7, books(BOOK_COLORS)) +
  each([11.8, 8.4], (z) => shelf(side(sign * halfWidth), z - 1.5, z + 1.5, 0.1, 5.2, 7, books(BOOK_COLORS)));

/** The view from the library's window. */
const morningMountains = (): string => sky('#a8c8c4', '#e0e4c8', '#f0e0b0') + ridge(330, 100, '#9fb8ac', 12);
const archedWindow = (backWall: Surface, view: string): string =>
  opening(backWall, arch(-1.7, 1.7, 1.6, 5.9), view, '#c0b48c', 4);
const sunlightOfWindow = (backWall: Surface): string =>
  shaft(backWall, -1.5, 1.5, 1.8, 5.6, { color: '#f4ecc0', direction: [0.45, -0.6, -0.9] });
const dustInSunlight = (): string => motes(50, '#fff4c8', 0.7);

/** A ladder that leans on the right shelves. */
const ladder = (x: number, z: number): string =>
  each([z, z + 0.42], (poleZ) => shape(side(x), rect(poleZ, poleZ + 0.07, 0, 4.2), '#a87c48')) +
  each(range(0.4, 4.2, 0.4), (y) => shape(side(x), rect(z, z + 0.45, y, y + 0.06), '#a87c48', 0.7));

const globeOnStand = (x: number, z: number): string => globe(x, 1.3, z, 0.57);

/** A table at the left, with two books, a sheet of paper and a candle. */
const readingTable = (): string =>
  table(-5, 7.4, 2, 1.1, '#7a5234') +
  box(-4.8, 0.89, 7.7, 0.6, 0.1, 0.4, BOOK_COLORS[0]) +
  box(-4.75, 0.99, 7.75, 0.5, 0.08, 0.35, BOOK_COLORS[1]) +
  shape(ground(0.91), rect(-3.9, -3.2, 7.5, 7.9), '#e6d8b0') +
  candle(-4, 0.9, 8.2);

/** Five books on the floor, which do not lie exactly on each other. */
const pileOfBooks = (x: number, z: number): string =>
  each([0, 1, 2, 3, 4], (i) => box(x - 0.4 + chance() * 0.1, i * 0.17, z, 0.8, 0.16, 0.5, BOOK_COLORS[i]));

/**
 * The places behind windows. `haze` and `ink` are the colours of far and of near things. All lengths are in metres; x
 * is 0 in the middle. `draw` lists its drawings from the back to the front, as later ones cover earlier ones.
 */
export const PLACES: Record<string, Place> = {
  ...WILDS,
  tavern: {
    haze: '#a86a3a',
    ink: '#2a1710',
    /** A timber room at dusk: a hearth at the back, a bar with barrels at the right, tables, and a chandelier. */
    draw() {
      const halfWidth = 6,
        ceiling = 4.4,
        backWall = 14,
        dusk = sky('#3f4a78', '#a8707c', '#e8a860') + ridge(350, 70, '#5a5070', 16);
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
      const halfWidth = 6.2,
        ceiling = 4.8,
        backWall = 14,
        view = sky('#7f9cb4', '#c8c4b0') + ridge(360, 110, '#7d8ea0', 14, '#e8ecec') + ridge(385, 50, '#667a72', 12);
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
      const halfWidth = 6.4,
        ceiling = 5.4,
        backWall = 15,
        red = '#b0604c',
        blue = '#5c7c9c',
        green = '#5f8a62',
        gold = '#c89a44';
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

  warroom: {
    haze: '#7188a6',
    ink: '#1c2038',
    eye: 3.5,
    far: 24,
    /** A hall in which officers plan a war: a large table with a map and wooden soldiers, seen from above. */
    draw() {
      const halfWidth = 6.6,
        ceiling = 6.6,
        backWall = 13.5,
        red = '#93413c',
        blue = '#39598c',
        sea = '#9fb4b4';
      const view =
          sky('#5f86b8', '#e8c4a4', '#f6d8a4') +
          ridge(370, 110, '#8797b8', 15, '#f2f2f2') +
          ridge(410, 60, '#5f7890', 17),
        land = (pts: Flat[], c: string) => shape(ground(1.01), pts, c, 0.6, '#7a6248');
      return [
        room({
          half: halfWidth,
          high: ceiling,
          deep: backWall,
          floor: '#6a5648',
          walls: '#8791a0',
          roof: '#5a4a40',
          wood: true,
        }),
        each([-3.7, 0, 3.7], (x) =>
          opening(wall(backWall), arch(x - 1.05, x + 1.05, 2.2, 5.7, true), view, '#a8aeb6', 3),
        ),
        each([-5.7, -1.85, 1.85, 5.7], (x) => banner(wall(backWall - 0.1), x, 5.5, 0.9, 2.5, x < 0 ? blue : red)),
        each(
          [12, 9.4],
          (z) =>
            opening(side(-halfWidth), arch(z - 0.7, z + 0.7, 3, 6, true), view, '#8c929c', 2) +
            shaft(side(-halfWidth), z - 0.6, z + 0.6, 3.1, 5.6, { color: '#f0dcc0', strength: 0.16 }),
        ),
        rack(side(-halfWidth), 8, 12.6, ['spear', 'sword', 'axe', 'sword', 'spear', 'sword']),
        shelf(side(halfWidth), 8, 12.6, 0.2, 3.4, 4, scrolls),
        beams(halfWidth, ceiling, backWall, '#5a4636', 3),
        // the map table: parchment, sea, a river, mountains, and small wooden soldiers of both sides
        table(-3.7, 6.2, 7.4, 3.8, '#80583a', 0.9),
        land(
          [
            [-3.3, 6.5],
            [-1, 6.42],
            [1.2, 6.5],
            [3.3, 6.45],
            [3.35, 8],
            [3.25, 9.7],
            [0.5, 9.78],
            [-2, 9.7],
            [-3.35, 9.75],
            [-3.28, 8],
          ],
          '#d9c79c',
        ),
        land(
          [
            [-3.2, 8.9],
            [-2.5, 8.7],
            [-2, 9.1],
            [-1.2, 8.9],
            [-0.9, 9.3],
            [-1.2, 9.72],
            [-3.2, 9.7],
          ],
          sea,
        ),
        land(
          [
            [3.2, 6.6],
            [2.1, 6.6],
            [1.9, 6.9],
            [2.4, 7.2],
            [2.3, 7.6],
            [3.25, 7.8],
          ],
          sea,
        ),
        land(
          [
            [-0.9, 9.2],
            [0.1, 8.7],
            [0.3, 8.1],
            [1.2, 7.6],
            [2, 7],
            [2.05, 7.08],
            [1.25, 7.7],
            [0.4, 8.18],
            [0.2, 8.78],
            [-0.85, 9.3],
          ],
          sea,
        ),
        each(
          [
            [-2.4, 8],
            [-2, 7.8],
            [-1.7, 8.1],
            [1.6, 8.8],
            [2, 9],
            [2.4, 8.7],
            [0.2, 7.1],
          ],
          ([x, z]) =>
            land(
              [
                [x - 0.2, z],
                [x, z + 0.35],
                [x + 0.2, z],
              ],
              '#b89f74',
            ) +
            land(
              [
                [x, z + 0.35],
                [x + 0.2, z],
                [x + 0.02, z],
              ],
              '#94805e',
            ),
        ),
        both(
          (sign) =>
            candle(sign * 3.5, 1, 9.6) +
            each(
              [
                [3, 8.5],
                [2.6, 8],
                [3, 7.5],
              ],
              ([x, z]) => pawn(sign * x, 1, z, sign < 0 ? '#4a70a8' : '#b04a40'),
            ) +
            brazier(sign * 5.3, 9.8, 1.5),
        ),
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
      const halfWidth = 7.4,
        ceiling = 9,
        backWall = 20,
        red = '#8c2f34',
        carpet = '#863a3a',
        view = sky('#e8c890', '#f0dcb0', '#e8b878');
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

  temple: {
    haze: '#c4b2bc',
    ink: '#3a3050',
    eye: 1.8,
    /** An open temple at sunrise: two rows of columns lead to an altar with a fire. */
    draw: () => [
      sunrise(TEMPLE_LENGTH),
      tiles(ground(0), [-14.4, 14.4, 1.2], [4, TEMPLE_LENGTH, 1.2], '#cfc5c0', { rowShift: 0 }),
      altar(15.5),
      templeColumns(),
      both(templeDecoration),
      motes(40, '#fff4d8'),
    ],
  },

  arena: {
    haze: '#dcb07c',
    ink: '#3a2218',
    eye: 2.6,
    far: 34,
    /** An arena, seen from its sand: a round wall with gates, five rows of spectators, and flags. */
    draw() {
      const arenaRadius = 10.5,
        halfWall = 18,
        red = '#a8483c',
        blue = '#5c7c9c',
        folk = ['#b0584a', blue, '#e0c890', '#7f8f60', '#c89a54'];
      const bowl =
        (r: number): Surface =>
        (u, v) => [Math.sin(u / arenaRadius) * r, v, 13 + Math.cos(u / arenaRadius) * r]; // a round wall: u runs along it
      const person = (r: number, u: number, y: number) =>
        shape(
          bowl(r),
          [
            [u, y],
            [u + 0.34, y],
            [u + 0.3, y + 0.36],
            [u + 0.04, y + 0.36],
          ],
          pick(folk),
          0,
        ) + shape(bowl(r), ring(u + 0.17, y + 0.46, 0.14, 10), '#e0b48c', 0);
      return [
        sky('#6fb0d0', '#c0dcd4', '#f6e2b0'),
        ridge(330, 90, '#b8b4a0', 10),
        earth('#dcb880', 25),
        // the outer wall with its windows, battlements and flags
        tiles(bowl(arenaRadius + 4.6), [-halfWall, halfWall, 1], [4, 7.4, 0.7], '#cca87c'),
        each(range(-halfWall, halfWall, 1.7), (u) =>
          shape(bowl(arenaRadius + 4.5), arch(u + 0.3, u + 1.4, 4.6, 6.9), '#7c5a48', 0.7),
        ),
        each(range(-halfWall, halfWall), (u) =>
          shape(bowl(arenaRadius + 4.6), rect(u, u + 0.6, 7.4, 7.9), '#d8b888', 0.6),
        ),
        each([-12, -7.4, -2.6, 2.6, 7.4, 12], (u, i) => {
          const [x, , z] = bowl(arenaRadius + 4.6)(u, 0);
          return box(x, 7.4, z, 0.08, 2.2, 0.08, '#6a4a34') + pennant(x, 9.6, z, 1.3, i % 2 ? blue : red);
        }),
        // five rows of spectators, the highest and farthest first
        each([4, 3, 2, 1, 0], (i) => {
          const r = arenaRadius + 0.5 + i * 0.8,
            y = 2.3 + i * 0.5;
          return (
            tiles(bowl(r), [-halfWall, halfWall, 1.4], [y - 0.5, y, 0.5], i % 2 ? '#b8946c' : '#c8a278', {
              visibleShare: 0.1,
            }) + each(range(-halfWall, halfWall, 0.47), (u) => (chance() < 0.72 ? person(r + 0.3, u, y) : ''))
          );
        }),
        // the wall around the sand, with three barred gates
        tiles(bowl(arenaRadius), [-halfWall, halfWall, 1.2], [0, 2.2, 0.55], '#c89e70'),
        tiles(bowl(arenaRadius - 0.1), [-halfWall, halfWall, 1], [2.2, 2.45, 0.25], '#e0c090', { visibleShare: 1 }),
        each(
          [-10, 0, 10],
          (u) =>
            shape(bowl(arenaRadius - 0.05), arch(u - 1.3, u + 1.3, 0, 2), '#4a2e24') +
            each(range(-1, 1.1, 0.4), (b) =>
              shape(bowl(arenaRadius - 0.1), rect(u + b - 0.05, u + b + 0.05, 0, 1.55), '#8a7460', 0.4),
            ),
        ),
        each([-13.5, -6.5, -3.4, 3.4, 6.5, 13.5], (u, i) =>
          banner(bowl(arenaRadius - 0.15), u, 2.1, 1, 1.7, i % 2 ? blue : red),
        ),
        both(
          (sign) =>
            barrel(sign * 5.2, 7.2) +
            both((a) => arm(wall(7.2), a > 0 ? 'spear' : 'axe', sign * 5.2 + a * 0.12, 0.88, 0.8, a * 0.12)) +
            box(sign * 3.25 - 0.1, 0, 4, 0.2, 7, 0.2, '#6a4a34') +
            banner(wall(3.95), sign * 3.25, 3.4, 0.8, 1.8, red),
        ),
        motes(40, '#fff0c8'),
      ];
    },
  },

  library: {
    haze: '#98a074',
    ink: '#1e2420',
    eye: 2,
    far: 24,
    /**
     * A library with high shelves, a ladder, a globe, and a table with books and a candle. Lengths are in metres. Things
     * on the floor have their distance from the middle first, then that from the viewer.
     */
    draw() {
      const halfWidth = 5.8;
      const ceiling = 6.8;
      const backWall = 15;
      const distanceOfBeams = 3;
      const morning = morningMountains();
      return [
        room({
          half: halfWidth,
          high: ceiling,
          deep: backWall,
          floor: '#7c5c40',
          walls: '#a09a7c',
          roof: '#5a4634',
          wood: true,
        }),
        archedWindow(wall(backWall), morning),
        both((sign) => bookshelves(sign, halfWidth, backWall)),
        sunlightOfWindow(wall(backWall)),
        beams(halfWidth, ceiling, backWall, '#5a4430', distanceOfBeams),
        ladder(5.1, 9.2),
        globeOnStand(3.9, 8.3),
        readingTable(),
        both((sign) => pileOfBooks(sign * 3.1, 3.9)),
        dustInSunlight(),
      ];
    },
  },

  treasury: {
    haze: '#86683e',
    ink: '#0c1622',
    far: 24,
    /** A vault with a round door at its end, between heaps of gold and chests. */
    draw() {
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

  camp: {
    haze: '#40588c',
    ink: '#0e1430',
    eye: 2.1,
    far: 30,
    /** A camp at night behind a palisade: tents, fires, a cauldron and barrels below the moon. */
    draw() {
      return [
        sky('#141d3c', '#2c3c66', '#5f6a90'),
        // stars
        each(
          range(0, 130),
          () =>
            `<circle cx="${-180 + chance() * 1694}" cy="${chance() * 290}" r="${0.5 + chance() * 1.3}" fill="#e8ecf8" opacity="${0.3 + chance() * 0.6}"/>`,
        ),
        glow(-5.2, 6.8, 20, 6, '#c8d4ff', 0.5),
        // the moon
        '<path d="M440 110a31 31 0 1 0 24 46a28 28 0 0 1 -24 -46Z" fill="#e8e8dc"/>',
        ridge(350, 170, '#4c5a84', 8, '#a8b4d0'),
        ridge(368, 90, '#3c4a70', 10),
        ridge(385, 40, '#2f4052', 18),
        earth('#56684e', 32, true),
        // the palisade, with a gate in its middle
        each(range(-13, 13, 0.5), (x) =>
          Math.abs(x) < 1.4
            ? ''
            : shape(
                wall(24),
                [
                  [x, 0],
                  [x + 0.42, 0],
                  [x + 0.42, 1.9],
                  [x + 0.21, 2.3],
                  [x, 1.9],
                ],
                '#5a4636',
                0.8,
              ),
        ),
        both((sign) => box(sign * 1.7 - 0.2, 0, 23.8, 0.4, 3.2, 0.4, '#5a4636') + torch(sign * 1.7, 3, 23.6)),
        each(
          [
            [-8.5, 20],
            [6, 20.5],
            [-5, 18.5],
            [3.2, 18],
          ],
          ([x, z]) => tent(x, z, 2.2, 1.9, '#8a8474'),
        ),
        each(
          [
            [-7.2, 13.5],
            [5, 13.8],
          ],
          ([x, z]) => tent(x, z, 2.6, 2.3, '#a08c6c'),
        ),
        tent(-7, 8.6, 3.2, 2.9, '#b09a74'),
        tent(4.1, 8.8, 3.2, 2.9, '#7c8aa4'),
        fire(3.3, 14, 0.7),
        fire(-2.9, 11.5, 0.9),
        each([-0.5, -0.2, 0.1, 0.4], (a) => arm(wall(9.6), 'spear', 3.3 + a, 0, 1, -a * 0.66)),
        cauldron(-3.4, 7.6),
        // the poles above the cauldron
        both((sign) =>
          shape(
            wall(7.5),
            [
              [-3.4 + sign * 0.75, 0],
              [-3.4 + sign * 0.8, 0],
              [-3.38, 1.7],
              [-3.42, 1.7],
            ],
            '#4a3424',
          ),
        ),
        barrel(3.6, 7.4),
        barrel(4.2, 7.1),
        box(3, 0, 7, 0.5, 0.4, 0.5, '#7a5434'),
        both(
          (sign) =>
            box(sign * 3.1 - 0.04, 0, 4, 0.08, 4, 0.08, '#4a3424') +
            banner(wall(4), sign * 3.1, 3.4, 0.8, 1.7, '#7c3a3c'),
        ),
        motes(40, '#ffb860', 0.8),
      ];
    },
  },

  armoury: {
    haze: '#9a8468',
    ink: '#221a1c',
    eye: 2,
    far: 26,
    /** An armoury with weapon racks along its sides and six suits of armour beside a carpet. */
    draw() {
      const halfWidth = 6.4,
        ceiling = 5.6,
        backWall = 15,
        red = '#8c2f34',
        view = sky('#9cc0cc', '#e8dcb4', '#f2d59c') + ridge(360, 90, '#93a4a8', 12, '#f0ece0');
      /**
       * A suit of armour on a stand: the stand, the breastplate and its shaded half, the helmet, its visor and plume.
       */
      const armour = (x: number, z: number, metal: string, plume: string) =>
        lathe(x, 0, z, '#6a4830', [
          [0.34, 0],
          [0.08, 0.1],
          [0.06, 1.1],
        ]) +
        shape(
          wall(z),
          [
            [x - 0.42, 1.75],
            [x - 0.2, 1.9],
            [x + 0.2, 1.9],
            [x + 0.42, 1.75],
            [x + 0.3, 1.1],
            [x + 0.34, 0.75],
            [x - 0.34, 0.75],
            [x - 0.3, 1.1],
          ],
          metal,
        ) +
        shape(
          wall(z),
          [
            [x + 0.08, 1.86],
            [x + 0.2, 1.9],
            [x + 0.42, 1.75],
            [x + 0.3, 1.1],
            [x + 0.34, 0.75],
            [x + 0.1, 0.75],
          ],
          shade(metal, 0.78),
          0,
        ) +
        shape(
          wall(z),
          [
            [x - 0.19, 1.98],
            [x - 0.22, 2.24],
            [x - 0.14, 2.42],
            [x + 0.14, 2.42],
            [x + 0.22, 2.24],
            [x + 0.19, 1.98],
          ],
          metal,
        ) +
        shape(
          wall(z),
          [
            [x - 0.15, 2.24],
            [x + 0.15, 2.24],
            [x + 0.15, 2.17],
            [x + 0.03, 2.15],
            [x + 0.03, 2],
            [x - 0.03, 2],
            [x - 0.03, 2.15],
            [x - 0.15, 2.17],
          ],
          '#2a2226',
          0,
        ) +
        shape(
          wall(z),
          [
            [x - 0.06, 2.24],
            [x - 0.1, 2.6],
            [x, 2.8],
            [x + 0.1, 2.6],
            [x + 0.06, 2.24],
          ],
          plume,
          0.8,
        );
      return [
        room({ half: halfWidth, high: ceiling, deep: backWall, floor: '#8a7460', walls: '#a8967c', roof: '#5e4434' }),
        each([-3.2, 3.2], (x) => opening(wall(backWall), arch(x - 0.9, x + 0.9, 2, 4.9), view, '#c0ae8c', 3)),
        banner(wall(backWall - 0.1), 0, 5, 1.7, 3.3, red),
        arm(wall(backWall - 0.15), 'shield', 0, 1.1, 1.2),
        each(
          [12.8, 9.8],
          (z) =>
            opening(side(-halfWidth), arch(z - 0.7, z + 0.7, 3, 5), view, '#9c8c74', 2) +
            shaft(side(-halfWidth), z - 0.6, z + 0.6, 3.1, 4.9, { strength: 0.24 }),
        ),
        rack(side(-halfWidth), 7.6, 13.8, ['spear', 'sword', 'axe', 'spear', 'sword', 'axe', 'spear', 'sword']),
        rack(side(halfWidth), 7.6, 13.8, ['sword', 'axe', 'sword', 'spear', 'axe', 'sword', 'spear', 'axe']),
        beams(halfWidth, ceiling, backWall, '#5e4434', 3),
        shape(ground(0.01), rect(-1.2, 1.2, 4.6, backWall), '#7c3436'),
        both((sign) => shape(ground(0.02), rect(sign * 1.1, sign * 0.97, 4.6, backWall), '#cfa254', 0.4)),
        each(
          [12.6, 9.4, 6.8],
          (z, i) =>
            armour(-3.6, z, ['#b8c2cc', '#c8a458', '#9aa8b8'][i], red) +
            armour(3.6, z, ['#c8a458', '#9aa8b8', '#b8c2cc'][i], '#39598c'),
        ),
        both((sign) => brazier(sign * 2.1, 11, 1.2) + barrel(sign * 3.1, 3.9)),
        motes(40, '#ffe8b8', 0.6),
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

  courtyard: {
    haze: '#c8b890',
    ink: '#3a2a24',
    eye: 1.9,
    far: 30,
    /** The courtyard of a castle with a notice board at the left and a well at the right. */
    draw() {
      const backWall = 19,
        red = '#a8483c',
        blue = '#47698f';
      const turret = (x: number) =>
        lathe(x, 0, backWall - 0.6, '#cdbb98', [
          [1.25, 0],
          [1.1, 0.6],
          [1.1, 5.4],
          [1.35, 5.7],
          [1.35, 6.3],
        ]) +
        shape(
          wall(backWall - 0.7),
          [
            [x - 1.6, 6.2],
            [x + 1.6, 6.2],
            [x, 8.9],
          ],
          '#4f6f96',
        ) +
        shape(
          wall(backWall - 0.7),
          [
            [x + 0.2, 6.2],
            [x + 1.6, 6.2],
            [x, 8.9],
          ],
          '#3f5a7c',
          0,
        ) +
        pennant(x, 9.6, backWall - 0.7, 1, red);
      /** A sheet of paper on the notice board, with its left upper corner at x, y. */
      const note = (x: number, y: number, w: number, h: number) =>
        shape(
          wall(8.9),
          [
            [x, y],
            [x + w, y + 0.03],
            [x + w - 0.02, y - h],
            [x + 0.02, y - h + 0.02],
          ],
          pick(['#f0e4c0', '#e8d8ac', '#f4ecd2']),
          0.6,
        ) + dot(x + w / 2, y - 0.06, 8.85, 0.035, red);
      return [
        sky('#79b2cc', '#c6dcd6', '#f4e2b4'),
        ridge(350, 150, '#a9b9c0', 9, '#f4f4ee'),
        ridge(372, 70, '#8fa684', 12),
        tiles(ground(0), [-16, 16, 1.4], [4, backWall, 1.1], '#cbb994', { visibleShare: 0.34 }),
        tiles(wall(backWall), [-18, 18, 1.1], [0, 4.4, 0.55], '#c9b792', { visibleShare: 0.24 }),
        each(range(-18, 18, 1.1), (u) => shape(wall(backWall - 0.05), rect(u, u + 0.65, 4.4, 5), '#d2c19e', 0.8)),
        opening(
          wall(backWall - 0.1),
          arch(-1.7, 1.7, 0, 3.7),
          sky('#a8c8cc', '#e4dcb8') + ridge(370, 60, '#97a98c', 11),
          '#e0d0ac',
        ),
        both(
          (sign) => banner(wall(backWall - 0.2), sign * 2.9, 4.1, 1, 2.3, sign < 0 ? blue : red) + turret(sign * 6.6),
        ),
        // the notice board with the tasks of the day
        both((sign) => box(-4.1 + sign * 1.75 - 0.1, 0, 9, 0.2, 3.2, 0.2, '#6a4628')),
        box(-5.75, 1, 9, 3.3, 1.9, 0.12, '#8a5e38'),
        shape(
          wall(8.9),
          [
            [-6.1, 2.95],
            [-2.1, 2.95],
            [-2.5, 3.45],
            [-5.7, 3.45],
          ],
          '#9a4438',
        ),
        each(
          [
            [-5.5, 2.75, 0.7, 0.8],
            [-4.6, 2.7, 0.6, 0.6],
            [-3.8, 2.78, 0.85, 0.9],
            [-5.45, 1.8, 0.8, 0.65],
            [-4.45, 1.95, 0.5, 0.75],
            [-3.7, 1.75, 0.7, 0.6],
          ],
          ([x, y, w, h]) => note(x, y, w, h),
        ),
        // the well with its roof
        lathe(
          4.1,
          0,
          10,
          '#b8ab90',
          [
            [1, 0],
            [1, 0.9],
          ],
          { top: '#6f9fb4', hoops: [[1, 0.45]] },
        ),
        both((sign) => box(4.1 + sign * 0.95 - 0.08, 0.9, 10, 0.16, 1.6, 0.16, '#6a4628')),
        shape(
          wall(9.9),
          [
            [2.8, 2.4],
            [5.4, 2.4],
            [4.1, 3.4],
          ],
          '#a0503c',
        ),
        both((sign) => urn(sign * 3.2, 4.1)),
        barrel(5.9, 8.2),
        barrel(6.7, 7.9),
        motes(30, '#fff4d8'),
      ];
    },
  },
};
