import { readFileSync } from 'node:fs';
import { seeded } from '../../../src/core/seeded';
import { rowsOf } from '../tables';
import type { Spot } from '../land/lines';
import type { LandPlan } from '../land/LandPlan';

export const TILE_WIDTH = 256;
export const TILE_HEIGHT = 128;
/** Pixels of the map per unit of its plan. */
export const UNIT = 4;

export interface FieldPlan {
  /** The key under which works.ts finds the names of the map's files. */
  name: string;
  columns: number;
  rows: number;
  /** Whether armies camp around the castles. Otherwise there is farmland. */
  isAtWar: boolean;
  land: LandPlan;
}

/** A field map as content/art/fieldMaps.json describes it. Positions are in cells. */
interface FieldSource {
  name: string;
  columns: number;
  rows: number;
  seed: number;
  /** The table with the areas of this map. */
  areas: string;
  /** Further places that stay free of woods and mountains, such as the middle of the map. */
  places?: Spot[];
  isAtWar?: boolean;
  rivers: { width: number; way: Spot[] }[];
  roads: Spot[][];
  /** Numbers of mountain ranges, lakes and woods. Their positions are random. */
  ranges: number;
  lakes: number;
  woods: number;
}

/** Radius, in units, around the middle of an area in which there are no mountains, lakes or woods. */
const ROOM = 190;

/** The centre of a cell in pixels of the map. Cells are diamonds; every second row is shifted by half a cell. */
export const centreOf = (x: number, y: number): Spot => [
  x * TILE_WIDTH + (y % 2 ? TILE_WIDTH / 2 : 0),
  (y * TILE_HEIGHT) / 2,
];

/**
 * The land of each field map. Rivers and roads are given by the source; mountain ranges, lakes and woods get random
 * places between them.
 */
export function fieldPlans(): FieldPlan[] {
  const sources = JSON.parse(readFileSync('content/art/fieldMaps.json', 'utf8')) as FieldSource[];
  return sources.map(({ name, columns, rows, seed, areas, places = [], isAtWar = false, rivers, roads, ...counts }) => {
    const toUnits = ([x, y]: Spot): Spot => centreOf(x, y).map((value) => value / UNIT) as Spot;
    const width = (columns * TILE_WIDTH) / UNIT;
    const height = (rows * TILE_HEIGHT) / 2 / UNIT;
    const areaCells = [...rowsOf(areas).map((row) => String(row.place).split(':').map(Number) as Spot), ...places];
    const areaMiddles = [...new Set(areaCells.map(String))].map((text) => toUnits(text.split(',').map(Number) as Spot));
    const random = seeded(seed);
    const lines = [...roads, ...rivers.map(({ way }) => way)].map((way) => way.map(toUnits));
    /** A random place far enough from all areas and from the places in `taken`. After 60 tries, `taken` is ignored. */
    const randomPlace = (radius: number, taken: Spot[]): Spot => {
      for (let tries = 0; ; tries++) {
        const spot: Spot = [random() * width, random() * height];
        const isFarFrom = (other: Spot, distance: number) =>
          Math.hypot(spot[0] - other[0], spot[1] - other[1]) > distance;
        if (
          areaMiddles.every((middle) => isFarFrom(middle, ROOM + radius)) &&
          (tries > 60 || taken.every((one) => isFarFrom(one, radius * 2.1)))
        )
          return spot;
      }
    };
    const taken: Spot[] = [];
    const mountains = Array.from({ length: counts.ranges }, () => {
      const [x, y] = randomPlace(300, taken);
      taken.push([x, y]);
      const angle = random() * Math.PI;
      const halfLength = 120 + random() * 260;
      const bend = (random() - 0.5) * 160;
      const dx = Math.cos(angle);
      const dy = Math.sin(angle) * 0.8;
      return {
        width: 150 + random() * 90,
        height: 0.75 + random() * 0.25,
        way: [
          [x - dx * halfLength, y - dy * halfLength],
          [x - dy * bend, y + dx * bend],
          [x + dx * halfLength, y + dy * halfLength],
        ] as Spot[],
      };
    });
    const waters = Array.from({ length: counts.lakes }, (): [number, number, number, number] => {
      const [x, y] = randomPlace(260, taken);
      taken.push([x, y]);
      return [x, y, 150 + random() * 130, 100 + random() * 80];
    });
    const woods = Array.from({ length: counts.woods }, (): [number, number, number] => [
      ...randomPlace(60, []),
      110 + random() * 160,
    ]);
    return {
      name,
      columns,
      rows,
      isAtWar,
      land: {
        seed,
        width,
        height,
        waters,
        mountains,
        woods,
        places: areaMiddles.map(([x, y]): [number, number, number] => [x, y, ROOM]),
        rivers: rivers.map((river, i) => ({ width: river.width, way: lines[roads.length + i] })),
        roads: lines.slice(0, roads.length),
      },
    };
  });
}

/** How far from themselves rivers, roads and mountains can change the land. */
const RIVER_REACH = 600;
const ROAD_REACH = 200;
const MOUNTAIN_REACH = 300;
/** How far from its middle a round wood, or the open ground around a place, can change the land. */
const reachOfCircle = (radius: number): number => radius * 2 + 100;

/** The plan without everything that is too far from a rectangle to affect it, so that drawing the rectangle is fast. */
export function planAround(land: LandPlan, left: number, top: number, width: number, height: number): LandPlan {
  // `reach` is how far from itself a thing can change the land.
  const isNear = (x: number, y: number, reach: number) =>
    x > left - reach && x < left + width + reach && y > top - reach && y < top + height + reach;
  const passesNear = (line: Spot[], reach: number) => {
    const xs = line.map(([x]) => x);
    const ys = line.map(([, y]) => y);
    return (
      Math.max(...xs) > left - reach &&
      Math.min(...xs) < left + width + reach &&
      Math.max(...ys) > top - reach &&
      Math.min(...ys) < top + height + reach
    );
  };
  return {
    ...land,
    waters: land.waters?.filter(([x, y, across, down]) => isNear(x, y, 4 * Math.max(across, down))),
    mountains: land.mountains?.filter(({ way, width: rangeWidth }) => passesNear(way, rangeWidth + MOUNTAIN_REACH)),
    woods: land.woods?.filter(([x, y, radius]) => isNear(x, y, reachOfCircle(radius))),
    places: land.places?.filter(([x, y, radius]) => isNear(x, y, reachOfCircle(radius))),
    rivers: land.rivers?.filter(({ way }) => passesNear(way, RIVER_REACH)),
    roads: land.roads?.filter((way) => passesNear(way, ROAD_REACH)),
  };
}
