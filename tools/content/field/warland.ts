import { clearing } from '../buildings/cities';
import { type Parts, range, chance } from '../buildings/slant';
import { flag, rock } from '../buildings/solids';
import { cart, crate, fire, folk, log, pavilion, smoke, stakes, tent } from '../buildings/things';
import { catapult, spears } from '../buildings/trades';
import { COLORS } from '../draw/colors';

// What armies have made of the land of the king war. Around the castles there are camps, siege works and burnt fields of 200
// by 200 units, which is two cells of the map in each direction. Outposts of one cell are everywhere.

/** No side of the war has this colour, because these pictures stand near the castles of all sides. */
const BANNER = '#54414a';
const CANVAS = '#cdbb9c';
const ASHES = '#6f5c4c';
const SMOKE = '#55494a';
/** The middle of a wide ground, in both directions. */
const MIDDLE = 100;

const ground = (radius: number, color = COLORS.earth) => clearing(radius, color, MIDDLE);

/** Three columns of dark smoke, one above the other. */
const plume = (x: number, y: number): Parts => [smoke(x, y, 2, SMOKE, 1.5), smoke(x - 4, y + 4, 4, SMOKE, 2.2)];

/** The stumps of burnt trees and posts. */
const stumps = (seed: number): Parts =>
  range(9).map((i) => log(34 + 120 * chance(i + seed), 36 + 120 * chance(i * 3 + seed), 0, 8 + 8 * chance(i), 2.6));

export const WARLAND: Record<string, () => Parts> = {
  camp: () => [
    ground(84),
    pavilion(78, 70, 20, BANNER),
    [tent(112, 34, 30, 34, 26, CANVAS), tent(28, 96, 30, 34, 26, CANVAS), tent(140, 88, 28, 32, 24, BANNER)],
    fire(108, 112, 0, 1.5),
    [log(92, 132, 0, 24, 4), log(130, 100, 0, 24, 4, 'y')],
    [folk(90, 116, BANNER), folk(122, 132, COLORS.steel, true)],
    [flag(60, 36, 0, BANNER, 52, 1.4), flag(166, 146, 0, BANNER, 46, 1.4)],
    spears(62, 150),
  ],
  ashes: () => [
    ground(86, ASHES),
    stumps(4),
    fire(70, 84, 0, 1.3),
    plume(70, 84),
    fire(132, 120, 0, 1),
    plume(132, 120),
  ],
  siege: () => [
    ground(80),
    [stakes(40, 36, 110), stakes(156, 40, 90, 'y')],
    [catapult(62, 70), catapult(104, 112)],
    [rock(60, 118, 7, 7), rock(70, 126, 6, 6), rock(54, 128, 6, 6)],
    [folk(50, 96, BANNER, true), folk(142, 146, BANNER, true)],
    flag(36, 34, 0, BANNER, 52, 1.4),
  ],
  ruinedFarm: () => [
    ground(82, ASHES),
    stumps(11),
    cart(104, 120, COLORS.char),
    fire(86, 70, 0, 1.7),
    plume(86, 70),
    [crate(140, 80), crate(58, 134)],
  ],
  tents: () => [
    ground(82),
    range(6).map((i) =>
      tent(34 + (i % 3) * 46, 40 + Math.floor(i / 3) * 66, 28, 34, 24, i % 4 === 1 ? BANNER : CANVAS),
    ),
    fire(96, 94, 0, 1.2),
    [folk(64, 92, BANNER), folk(136, 94, BANNER, true), folk(110, 160, COLORS.steel, true)],
    [spears(30, 164), flag(164, 34, 0, BANNER, 50, 1.4)],
  ],
};

export const OUTPOSTS: Record<string, () => Parts> = {
  outpost: () => [
    clearing(42),
    tent(24, 18, 28, 32, 25, CANVAS),
    fire(66, 62, 0, 1.1),
    folk(52, 72, BANNER, true),
    flag(72, 26, 0, BANNER, 50, 1.4),
  ],
  watchfire: () => [
    clearing(40, ASHES),
    fire(50, 50, 0, 1.7),
    plume(50, 50),
    [log(26, 66, 0, 20, 3.4), spears(70, 34)],
  ],
  catapult: () => [
    clearing(42),
    [stakes(14, 18, 60), catapult(34, 44)],
    [rock(24, 74, 6, 6), rock(34, 80, 5, 5)],
    folk(72, 72, BANNER, true),
  ],
  banners: () => [
    clearing(36),
    [flag(26, 70, 0, BANNER, 50, 1.5), flag(48, 48, 0, BANNER, 58, 1.5), flag(72, 28, 0, BANNER, 50, 1.5)],
    [spears(62, 76), crate(76, 60)],
  ],
};
