import type { Drawing } from '../atlas';
import { COLORS } from '../draw/colors';
import { clearing } from './cities';
import { BANNERS } from './look';
import { type Parts } from './slant';
import { flag, rock } from './solids';
import { crate, fire, folk, log, pavilion, stakes, tent } from './things';
import { catapult, spears } from './trades';
import { DEFS, drawParts } from './drawParts';

/** The camp of an army that besieges a city, on a plot of about 150 by 150. */
const warCamp = (banner: string): Parts => [
  clearing(72),
  pavilion(34, 30, 17, banner),
  tent(66, 2, 25, 28, 21, COLORS.cloth),
  tent(-8, 52, 25, 28, 21, COLORS.cloth),
  tent(98, 10, 22, 25, 18, banner),
  tent(-4, 92, 22, 25, 18, banner),
  fire(66, 66, 0, 1.3),
  log(56, 84, 0, 20, 3.4),
  log(86, 56, 0, 20, 3.4, 'y'),
  folk(50, 70, banner),
  folk(84, 90, banner, true),
  spears(34, 84),
  crate(108, 44),
  catapult(92, 66),
  stakes(18, 122, 40),
  stakes(124, 20, 36, 'y'),
  flag(122, 62, 0, banner, 40),
  flag(64, 122, 0, banner, 40),
];

/** Size of the picture of a camp, and the place of the upper corner of its plot in the picture. */
const SIZE = { width: 300, height: 210, left: 150, top: 50 };

export const drawWarCamp = (owner = 'own'): Drawing => ({
  name: '',
  width: SIZE.width,
  height: SIZE.height,
  body: `${DEFS}<g transform="translate(${SIZE.left} ${SIZE.top})">${drawParts(warCamp(BANNERS[owner]))}</g>`,
});

/** Spears, stakes and banners in the colour of a side, which stand beside a battlefield. */
export const drawOutpost = (banner: string): Drawing => ({
  name: '',
  width: 150,
  height: 130,
  body: `${DEFS}<g transform="translate(75 62)">${drawParts([
    flag(4, 4, 0, banner, 46),
    spears(26, 8),
    crate(8, 30),
    flag(44, 26, 0, banner, 38),
    stakes(0, 52, 46),
  ])}</g>`,
});

/** A catapult behind a palisade, on a plot of about 70 by 50. */
const siegeWorks = (banner: string): Parts => [
  stakes(64, 2, 46, 'y'),
  catapult(34, 22),
  rock(14, 40, 5, 5),
  rock(22, 46, 5, 5),
  rock(18, 34, 4, 4),
  folk(44, 44, banner, true),
  flag(66, 0, 0, banner, 34),
];

const SIEGE_SIZE = { width: 130, height: 110, left: 50, top: 46 };

export const drawSiegeWorks = (owner: string): Drawing => ({
  name: '',
  width: SIEGE_SIZE.width,
  height: SIEGE_SIZE.height,
  body: `${DEFS}<g transform="translate(${SIEGE_SIZE.left} ${SIEGE_SIZE.top})">${drawParts(siegeWorks(BANNERS[owner]))}</g>`,
});
