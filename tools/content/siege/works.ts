import type { Work } from '../kept/keptDrawings';
import type { Spot } from '../land/lines';
import { worldPlan } from '../land/worldMap';
import type { SideColor } from './sides';

/** Places on the world map where wars for cities are fought, by the country of the city. */
const FIELDS: Record<string, Spot> = { 1: [1180, 1690], 2: [2350, 1930], 3: [3030, 1540] };
const FIELD_SIZE: Spot = [2350, 750];
const COLORS: SideColor[] = ['blue', 'red'];

/** The backgrounds of city wars, the traces of battles on them, and in both colours the camp and the city at their ends. */
export function siegeWorks(): Work[] {
  const world = worldPlan();
  const fields = Object.entries(FIELDS).map(([country, at]): Work => {
    const path = `res/bg/CityWar/${country}.jpg`;
    return {
      files: [path],
      source: 'siege/cityField.ts',
      name: 'paintCityField',
      args: [path, FIELD_SIZE, at, world],
    };
  });
  const traces = 'res/bg/CityWar/traces.webp';
  const leftovers: Work = {
    files: [traces],
    source: 'siege/cityField.ts',
    name: 'paintTraces',
    args: [traces, FIELD_SIZE],
  };
  const ends = COLORS.flatMap((color) => {
    const camp = `res/bg/CityWar/camp_${color}.webp`;
    const cities = Object.keys(FIELDS).map((country): Work => {
      const path = `res/bg/CityWar/city_${country}_${color}.webp`;
      return { files: [path], source: 'siege/sides.ts', name: 'paintCity', args: [path, Number(country), color] };
    });
    return [{ files: [camp], source: 'siege/sides.ts', name: 'paintCamp', args: [camp, color] }, ...cities];
  });
  return [...fields, leftovers, ...ends];
}
