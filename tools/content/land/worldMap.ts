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
  const roads: Spot[][] = [];
  for (const city of cities) {
    // Both cities of a road usually list each other: add the road only once.
    for (const other of city.next) {
      const end = places.get(other);
      const isListedByOther = end?.next.includes(city.id) && Number(other) > Number(city.id);
      if (end && !isListedByOther)
        roads.push([
          [end.x, end.y - end.room * 0.4],
          [city.x, city.y - city.room * 0.4],
        ]);
    }
  }
  return { ...land, places: cities.map(({ x, y, room }) => [x, y - room * 0.4, room]), roads };
}
