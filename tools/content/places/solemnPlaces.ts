import { altar, column, globe, table, urn } from './furniture';
import { banner, books, shelf } from './hangings';
import { brazier, candle, glow, motes, shaft } from './light';
import { ridge, sky } from './sky';
import { opening } from './windows';
import { beams, room } from './room';
import { arch, both, box, chance, each, ground, range, rect, shape, side, type Surface, tiles, wall } from './stage';
import type { Place } from './scenes';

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

/** The temple and the library. `Place` explains the values. */
export const SOLEMN_PLACES: Record<string, Place> = {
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
};
