import { readFileSync } from 'node:fs';
import { rowsOf } from '../tables';
import type { Spot } from './lines';
import type { LandPlan } from './terrain';

const CAMPAIGN_GRADES = 5;
/** Radius of the ground that a city needs, by its grade. */
const ROOM = [0, 88, 92, 100, 112, 124];

/** The world map: its land from content/art/worldMap.json, its cities and roads from the table City. */
export function worldPlan(): LandPlan {
  const land = JSON.parse(readFileSync('content/art/worldMap.json', 'utf8')) as LandPlan;
  const cities = rowsOf('City')
    .map((row) => {
      const [x, y] = String(row.coordinate).split(',').map(Number);
      return {
        id: String(row.id),
        x,
        y,
        room: ROOM[Math.min(Number(row.cityType), CAMPAIGN_GRADES)],
        next: String(row.route ?? '').split(','),
      };
    })
    .filter(({ x, y }) => x > 0 && y > 0);
  const places = new Map(cities.map((city) => [city.id, city]));
  // A city's coordinate lies below the middle of its ground.
  const middleOf = ({ x, y, room }: { x: number; y: number; room: number }): Spot => [x, y - room * 0.4];
  const roads: Spot[][] = [];
  for (const city of cities) {
    // Both cities of a road usually list each other: add the road only once.
    for (const otherId of city.next) {
      const otherCity = places.get(otherId);
      const isAddedByOther = otherCity?.next.includes(city.id) && Number(otherId) > Number(city.id);
      if (otherCity && !isAddedByOther) roads.push([middleOf(otherCity), middleOf(city)]);
    }
  }
  return { ...land, places: cities.map((city) => [...middleOf(city), city.room]), roads };
}
