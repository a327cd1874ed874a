/*
 * Rebuilds the terrain of each listed battlefield without painting it, and samples the height
 * where camp, city and troops stand.
 */
import { expect, it } from 'vitest';
import { terrainOfBattlefield } from './battlefield';
import type { Spot } from './lines';
import { landWorks } from './works';
import type { LandPlan } from './LandPlan';

const CAMP_AND_CITY: Spot[] = [
  [40, 180],
  [240, 180],
  [140, 240],
  [1080, 185],
  [1190, 250],
  [1300, 185],
];
/** Where heroes and troops stand when a battle begins. */
const ARMIES: Spot[] = [100, 340, 500, 834, 994, 1234].flatMap((x) => [260, 420, 580].map((y): Spot => [x, y]));

it('puts the camp, the city and the armies of all battlefields on dry land', () => {
  const fields = landWorks().filter(({ name }) => name === 'paintBattlefield');
  // With an empty list, the loop below would pass without checking anything.
  expect(fields.length).toBeGreaterThan(0);
  for (const { args } of fields) {
    // The cast is unchecked: the order must match the parameters of `paintBattlefield` after
    // `out`.
    const [id, size, centre, world] = args as [string, Spot, Spot, LandPlan];
    const terrain = terrainOfBattlefield(size, centre, world);
    // Pixels per unit of land: the spots are in pixels, but `terrain.at` takes units.
    const enlargement = size[0] / terrain.width;
    for (const [x, y] of [...CAMP_AND_CITY, ...ARMIES]) {
      const { height } = terrain.at(terrain.left + x / enlargement, terrain.top + y / enlargement);
      expect(height, `battlefield ${id} at ${x} ${y}`).toBeGreaterThan(0);
    }
  }
});
