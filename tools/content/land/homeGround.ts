import { readFileSync } from 'node:fs';
import { rowsOf } from '../tables';
import type { Spot } from './lines';
import type { LandPlan } from './LandPlan';
import type { Season } from './palettes';

/** Half the width and half the height of a plot, which is a diamond, with half of the streets around it. */
const PLOT: Spot = [156, 90];

/** The skins of the home city for which the table MapConfig has plots. */
export const homeSkins = (): number[] => [
  ...new Set(rowsOf('MapConfig').map(({ id }) => Math.floor(Number(id) / 1000))),
];

/** The season of the land around the home city, by skin. */
const LANDS: Season[] = ['summer', 'autumn', 'desert'];

/** The land of the home city in one of its skins, with a street along all four sides of each plot. */
export function homePlan(skin: number): LandPlan {
  const land = JSON.parse(readFileSync('content/art/homeGround.json', 'utf8')) as LandPlan;
  // The id of a plot begins with the number of the skin, before the last three digits.
  const plots = rowsOf('MapConfig').filter(({ id }) => Math.floor(Number(id) / 1000) === skin);
  const [right, down] = PLOT;
  const streets = plots.map((row): Spot[] => {
    const x = Number(row.x);
    const y = Number(row.y);
    return [
      [x, y - down],
      [x + right, y],
      [x, y + down],
      [x - right, y],
      [x, y - down],
    ];
  });
  return { ...land, season: LANDS[skin - 1], streets };
}
