import { readFileSync } from 'node:fs';
import { rowsOf } from '../tables';
import type { Spot } from './lines';
import type { LandPlan } from './LandPlan';

const CAMPAIGN_GRADES = 5;
/** Radius of the ground that a city needs, by its grade. */
const ROOM_BY_GRADE = [0, 88, 92, 100, 112, 124];

interface City {
  id: string;
  x: number;
  y: number;
  /** Radius of the ground that the city needs. */
  room: number;
  /** Ids of the cities to which roads lead. */
  neighbours: string[];
}

/** The cities of the table City that have a place on the map. */
const citiesOnMap = (): City[] =>
  rowsOf('City')
    .map((row) => {
      const [x, y] = String(row.coordinate).split(',').map(Number);
      const room = ROOM_BY_GRADE[Math.min(Number(row.cityType), CAMPAIGN_GRADES)];
      return { id: String(row.id), x, y, room, neighbours: String(row.route ?? '').split(',') };
    })
    .filter(({ x, y }) => x > 0 && y > 0);

/** The middle of a city's ground, which lies above its coordinate. */
const middleOf = ({ x, y, room }: City): Spot => [x, y - room * 0.4];

/** The roads between neighbouring cities, each of them once. */
function roadsBetween(cities: City[]): Spot[][] {
  const cityById = new Map(cities.map((city) => [city.id, city]));
  const roads: Spot[][] = [];
  for (const city of cities)
    for (const neighbourId of city.neighbours) {
      const neighbour = cityById.get(neighbourId);
      if (!neighbour) continue;
      // If both cities name each other, the one with the greater id adds the road.
      const isNamedByBoth = neighbour.neighbours.includes(city.id);
      if (isNamedByBoth && Number(neighbourId) > Number(city.id)) continue;
      roads.push([middleOf(neighbour), middleOf(city)]);
    }
  return roads;
}

/** The world map: its land from content/art/worldMap.json, its cities and roads from the table City. */
export function worldPlan(): LandPlan {
  const land = JSON.parse(readFileSync('content/art/worldMap.json', 'utf8')) as LandPlan;
  const cities = citiesOnMap();
  return { ...land, places: cities.map((city) => [...middleOf(city), city.room]), roads: roadsBetween(cities) };
}
