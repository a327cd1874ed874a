import { COLORS } from '../draw/colors';
import type { Drawing } from '../atlas';
import { drawOnWall, type Parts, range } from './slant';
import { BANNERS, STONES } from './look';
import { box, cityWall, flag, hip, house, tower } from './solids';
import { cloth, door, windows } from './walls';
import { DEFS, drawParts } from './drawParts';

/** Side of the fortress's square ground. The upper corner of the ground is at 0,0. */
const SIDE = 200;
const MIDDLE = SIDE / 2;
const WALL_HEIGHT = 36;
const TOWER_RADIUS = 13;
const TOWER_HEIGHT = 56;

/** Size of the picture, and the place of the upper corner of the ground in it. */
const SIZE = { width: 440, height: 400, left: 220, top: 172 };

type Home = [x: number, y: number, roof: 'red' | 'blue' | 'thatch'];
/** The houses between the outer wall and the citadel. */
const HOMES: Home[] = [
  [16, 14, 'red'],
  [44, 12, 'thatch'],
  [74, 13, 'red'],
  [104, 12, 'blue'],
  [136, 14, 'red'],
  [164, 16, 'thatch'],
  [14, 46, 'blue'],
  [13, 78, 'red'],
  [14, 110, 'thatch'],
  [13, 142, 'red'],
  [166, 46, 'red'],
  [168, 78, 'blue'],
  [166, 112, 'red'],
  [167, 146, 'thatch'],
  [18, 168, 'red'],
  [44, 166, 'blue'],
  [142, 168, 'red'],
];

/** The walls of the citadel stand on a platform of stone, which lifts them above the outer wall. */
function citadel(banner: string, stone: string): Parts {
  const [corner, side, ground] = [52, 96, 22];
  const far = corner + side;
  const top = ground + 26;
  const [keepCorner, keepSide, keepHeight] = [78, 44, 92];
  const twoWindows = (up: number) => windows(2, 10, 17, up, 6, 11);
  return [
    box(corner, corner, 0, side, side, ground, COLORS.rock, { make: 'brick' }),
    box(corner + 2, corner + 2, ground, side - 4, side - 4, 26, stone, {
      make: 'brick',
      left: door(38, 20, 22) + cloth(18, 24, banner, 10, 20) + cloth(70, 24, banner, 10, 20),
      right: cloth(18, 24, banner, 10, 20) + cloth(42, 24, banner, 10, 20) + cloth(66, 24, banner, 10, 20),
    }),
    [
      [corner + 4, corner + 4],
      [far - 4, corner + 4],
      [corner + 4, far - 4],
      [far - 4, far - 4],
    ].map(([x, y]) => tower(x, y, ground, 9, 42, stone, banner)),
    box(keepCorner, keepCorner, top, keepSide, keepSide, keepHeight - 20, stone, {
      make: 'brick',
      eave: true,
      left: twoWindows(46) + twoWindows(22),
      right: cloth(17, 62, banner, 14, 40),
    }),
    hip(keepCorner, keepCorner, top + keepHeight - 20, keepSide, keepSide, 40, banner),
    flag(MIDDLE, MIDDLE, top + keepHeight + 16, COLORS.gold, 30, 1.7),
    tower(keepCorner, keepCorner + keepSide, top, 9, 88, stone, banner, banner),
    tower(keepCorner + keepSide, keepCorner, top, 9, 76, stone, banner, banner),
  ];
}

/** The lower left wall, to which the attackers come. Its gate lies between two towers. */
function frontWall(banner: string, stone: string): Parts {
  const y = SIDE - 7;
  const gateWidth = 40;
  const gate = MIDDLE - gateWidth / 2;
  const length = gate - 6;
  const banners = { left: clothsOnWall(banner, 20, 2) };
  return [
    cityWall(6, y, length, 'x', WALL_HEIGHT, stone, banners),
    cityWall(gate + gateWidth, y, length, 'x', WALL_HEIGHT, stone, banners),
    box(gate, y - 3, 0, gateWidth, 10, 52, stone, {
      make: 'brick',
      left: door(9, 22, 30) + cloth(20, 50, banner, 13, 17),
    }),
    hip(gate, y - 3, 52, gateWidth, 10, 16, banner),
    [gate, gate + gateWidth].map((x) => tower(x, y + 4, 0, 10, 58, stone, banner, banner)),
  ];
}

/** Banners that hang side by side from a wall. `from` is the place of the first one. */
const clothsOnWall = (banner: string, from: number, count: number): string =>
  range(count)
    .map((i) => cloth(from + i * 28, WALL_HEIGHT - 3, banner, 9, 20))
    .join('');

/** A fortress with an outer wall, a town, and a citadel high above it. */
function fortress(banner: string, stone: string): Parts {
  const near = SIDE - 4;
  const yard = `<rect width="${SIDE}" height="${SIDE}" rx="12" fill="${COLORS.earth}"/>`;
  return [
    { flat: true, points: [], svg: drawOnWall('top', [0, 0, 0], yard) },
    cityWall(6, 0, SIDE - 12, 'x', WALL_HEIGHT, stone),
    cityWall(0, 6, SIDE - 12, 'y', WALL_HEIGHT, stone),
    HOMES.map(([x, y, roof]) => house(x, y, 19, 16, 13, { roof: COLORS[roof], left: door(3, 6, 9) })),
    citadel(banner, stone),
    frontWall(banner, stone),
    cityWall(SIDE - 7, 6, SIDE - 12, 'y', WALL_HEIGHT, stone, { right: clothsOnWall(banner, 30, 5) }),
    [
      [4, 4],
      [near, 4],
      [4, near],
      [near, near],
    ].map(([x, y]) => tower(x, y, 0, TOWER_RADIUS, TOWER_HEIGHT, stone, banner, banner)),
  ];
}

/**
 * The contested fortress of a city war. `stone` selects the colour of its walls, as for cities. Roofs and flags have the
 * colour `banner`.
 */
export const drawFortress = (owner: string, stone: number, banner = BANNERS[owner]): Drawing => ({
  name: '',
  width: SIZE.width,
  height: SIZE.height,
  body: `${DEFS}<g transform="translate(${SIZE.left} ${SIZE.top})">${drawParts(fortress(banner, STONES[stone - 1]))}</g>`,
});
