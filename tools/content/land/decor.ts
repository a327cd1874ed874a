import type { SKRSContext2D } from '@napi-rs/canvas';
import { slanted } from './farms';
import { drawStone } from './marks';
import type { Terrain } from './terrain';
import { drawTree } from './trees';
import { drawBridge, drawRoads, drawStreets, middleOfPlot } from './ways';
import type { LandPlan } from './LandPlan';
import { crossings } from './crossings';
import { Site, randomAt } from './Site';
import { drawFields } from './fields';
import { placePeaks } from './mountains';
import { placeTrees } from './vegetation';

/** Length of a bridge on each bank, in units. */
const BRIDGE_LANDING = 13;

export interface DecorOptions {
  roadWidth?: number;
  /** Whether there are fields and farms around the places. */
  farms?: boolean;
  treeSize?: number;
  /** Whether open land has tufts of grass, dunes and snowdrifts. */
  hasMarks?: boolean;
}

/**
 * Draws everything that stands on the ground: fields and farms, roads and bridges, woods, stones and waves. Later things
 * avoid earlier ones. The context must be scaled to units of the map.
 */
export function drawDecor(
  context: SKRSContext2D,
  terrain: Terrain,
  { roadWidth = 10, farms = true, treeSize = 1, hasMarks = false }: DecorOptions = {},
): void {
  const site = new Site(context, terrain, treeSize);
  if (farms) drawFields(site);
  drawWays(site, roadWidth);
  placeTrees(site, hasMarks);
  placePeaks(site);
  site.drawStanding();
}

/** Draws roads with their bridges, and streets with the plots between them. */
function drawWays(site: Site, roadWidth: number): void {
  const { context, terrain } = site;
  const { plan } = terrain;
  const roads = terrain.roads.filter((road) => road.some(([x, y]) => site.isNear(x, y)));
  drawRoads(context, roads, roadWidth, ([x, y]) => terrain.seasonAt(x, y) === 'winter');
  drawStreets(context, plan.streets ?? []);
  for (const street of plan.streets ?? []) drawMeadow(context, ...middleOfPlot(street), plan);

  for (const road of roads)
    for (const river of terrain.rivers)
      for (const { x, y, angle } of crossings(road, river.way))
        if (site.isNear(x, y)) drawBridge(context, x, y, angle, river.width + 2 * BRIDGE_LANDING);
}

/** Draws an unused plot around x, y: a few low trees and stones, which a building covers completely. */
function drawMeadow(context: SKRSContext2D, x: number, y: number, { seed, season = 'summer' }: LandPlan): void {
  const random = randomAt(seed + 5, Math.round(x), Math.round(y));
  const pointAt = slanted(x, y + 12);
  const plants = Array.from({ length: 7 }, () => {
    const [plantX, plantY] = pointAt((random() - 0.5) * 62, (random() - 0.5) * 62);
    return { x: plantX, y: plantY, kind: random(), size: 0.9 + random() * 0.5 };
  });
  for (const plant of plants.sort((a, b) => a.y - b.y)) {
    if (plant.kind < 0.3) drawStone(context, plant.x, plant.y, plant.size, season);
    else drawTree(context, plant.x, plant.y, plant.size, random(), plant.kind > 0.8, season);
  }
}
