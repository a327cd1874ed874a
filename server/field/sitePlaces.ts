import { seeded } from '../../src/core/seeded';
import { areaCells, cellKey, cellOfText, neighbours, type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import { MONSTER_ID_BASE, ElementType } from '../../src/fieldmap/rules';
import { zoneValue } from '../../src/fieldmap/plots/plotRows';
import { table } from '../core/tables';
import { canStand, isBridge } from './land';
import type { SiteKind } from './sites';

// The places on which sites come back again and again. They are spread evenly over the treasure map, and always the
// same. The map is divided into zones by the worth of its plots: sites in higher zones have higher levels.

/** A cell on which a site comes back again and again, and the kind of that site. Neither ever changes. */
export interface Place {
  cell: Point;
  kind: SiteKind;
  zone: number;
  /** Sites near a start area have the lowest levels. */
  isNearHome: boolean;
}

/**
 * The places on which sites come back again and again, by cell key. Resources change their kind and level each time.
 */
export const places = (): ReadonlyMap<number, Place> =>
  (knownPlaces ??= new Map(findPlaces().map((place) => [cellKey(place.cell.x, place.cell.y), place])));

let knownPlaces: ReadonlyMap<number, Place> | undefined;

/** Whether sites come back again and again on this cell, even if none is there at the moment. */
export const isPlace = ({ x, y }: Point): boolean => places().has(cellKey(x, y));

// Spreading the places over the map

/** Size in cells of the blocks into which the map is divided, so that sites are spread evenly. */
const BLOCK = { columns: 16, rows: 32 };
/** Number of cells that are tried for sites in each block. Cells on which no site can stand remain empty. */
const SITES_OF_BLOCK = { resources: 14, monsters: 9, ruins: 2 };

/**
 * Spreads the places for sites over the map, outside the start areas and never side by side. In each block of the map,
 * one random cell is tried for each site that the block should have. The random numbers are the same each time, so the
 * places are too.
 */
function findPlaces(): Place[] {
  const homes = startAreas();
  const withNeighbours = (cell: Point) => [cell, ...neighbours(cell.x, cell.y)].map(({ x, y }) => cellKey(x, y));
  const takenCells = new Set(homes.flatMap((home) => areaCells(home)).flatMap(withNeighbours));
  const isFree = (cell: Point) =>
    canStand(cell) && !isBridge(cell) && !withNeighbours(cell).some((key) => takenCells.has(key));
  // One entry for each site that a block should have.
  const kindsInBlock = [
    ...Array<SiteKind>(SITES_OF_BLOCK.resources).fill(ElementType.RESOURCE),
    ...Array<SiteKind>(SITES_OF_BLOCK.monsters).fill(ElementType.MONSTER),
    ...Array<SiteKind>(SITES_OF_BLOCK.ruins).fill(ElementType.RUIN),
  ];

  const places: Place[] = [];
  for (const { x: left, y: top } of blocks()) {
    const random = seeded(cellKey(left, top) + 1);
    for (const kind of kindsInBlock) {
      const cell = {
        x: left + Math.floor(random() * BLOCK.columns),
        y: top + Math.floor(random() * BLOCK.rows),
      };
      if (!isFree(cell)) continue;
      takenCells.add(cellKey(cell.x, cell.y));
      const isNearHome = homes.some((home) => isNear(cell, home));
      places.push({ cell, kind, zone: zoneOf(cell.x, cell.y), isNearHome });
    }
  }
  return places;
}

/** The top left cells of the blocks into which the map is divided. */
function blocks(): Point[] {
  const corners: Point[] = [];
  for (let x = 0; x < TREASURE_MAP.columns; x += BLOCK.columns)
    for (let y = 0; y < TREASURE_MAP.rows; y += BLOCK.rows) corners.push({ x, y });
  return corners;
}

/** The central cells of all start areas. */
const startAreas = () => [...table('HLMAPAREA').values()].map(({ place }) => cellOfText(place));

/** Distance from a start area, in cells, within which sites have the lowest levels. */
const NEAR_HOME = { columns: 9, rows: 36 };

const isNear = ({ x, y }: Point, home: Point): boolean =>
  Math.abs(x - home.x) <= NEAR_HOME.columns && Math.abs(y - home.y) <= NEAR_HOME.rows;

// Zones and levels

/**
 * The map is divided into zones by the worth of its plots. Each zone is worth this much more than the one before, and
 * its sites have higher levels.
 */
const WORTH_PER_ZONE = 10;

/** Number of a cell's zone, from 1. Sites in higher zones have higher levels. */
const zoneOf = (x: number, y: number): number => Math.max(1, worthOfPlot(x, y) / WORTH_PER_ZONE);

export const worthOfPlot = (x: number, y: number): number =>
  zoneValue(
    x,
    y,
    [...table('HLMAPRESAREA').values()].sort((a, b) => b.id - a.id),
  );

/** Ids in `HLMAPELEMENT`: a resource or ruin of level n has the number of its kind plus n. */
const RESOURCE_IDS = [1100, 1200, 1300, 1400, 1500];
const RUIN_ID_BASE = 3100;
/** Number of levels that the sites in one zone can have. */
const LEVELS_PER_ZONE = { resource: 2, monster: 4, ruin: 1 };

/** A random row in `HLMAPELEMENT` for a new site on a place: of the place's kind, with a level that fits its zone. */
export function randomElement({ kind, zone, isNearHome }: Place, random: () => number): number {
  // Each zone has four levels: the monsters in zone 2 have the levels 5 to 8.
  const randomLevel = (levelsPerZone: number) => {
    const lowest = isNearHome ? 1 : levelsPerZone * (zone - 1) + 1;
    return lowest + Math.floor(levelsPerZone * random());
  };
  if (kind === ElementType.MONSTER) return MONSTER_ID_BASE + randomLevel(LEVELS_PER_ZONE.monster);
  if (kind === ElementType.RUIN) return RUIN_ID_BASE + randomLevel(LEVELS_PER_ZONE.ruin);
  const resource = RESOURCE_IDS[Math.floor(random() * RESOURCE_IDS.length)];
  return resource + randomLevel(LEVELS_PER_ZONE.resource);
}
