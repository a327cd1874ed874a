import { type Area, curve, nearest, partNear, type Spot } from './lines';
import { clouds, makeNoise, type Noise, ridges, smooth } from './noise';
import type { Ellipse, LandPlan } from './LandPlan';
import { Grid } from './Grid';
import type { Season } from './palettes';
import { winding } from './winding';

/** Distance from a river, in units, up to which it shapes the land. */
const RIVER_REACH = 200;
/** If the land is wider than this number of units, it is shown so small that its rivers need less detail. */
const WIDEST_DETAILED = 6000;
/** How irregular the borders of regions are. */
const BORDER_BAYS = 0.7;
/** Width of the strip along a border in which trees of both seasons stand, as a depth in the region. */
const MIXED_BORDER = 0.24;
/** Height of land without hills. */
const PLAIN_HEIGHT = 0.13;
/** How much bays change the shores that are planned. */
const BAY_DEPTH = 0.85;

/** The height of the ground in a sea. The ground falls from the shore, and is flat far from it. */
const seaFloor = (depth: number, plannedDepth: number): number =>
  -Math.min(depth, 0.05 + Math.max(0, plannedDepth) * 0.8) * 0.6;
/** The height of the ground in a river, by the distance from its bank, which is negative. */
const riverBed = (toRiver: number): number => Math.max(-0.05, toRiver * 0.004) - 0.004;

/** How far a point is inside the nearest ellipse, in units of 400 pixels. Negative outside, and never below -1. */
function depthIn(ellipses: Ellipse[], x: number, y: number): number {
  let depth = -1;
  for (const [middleX, middleY, across, down] of ellipses) {
    const share = 1 - Math.hypot((x - middleX) / across, (y - middleY) / down);
    depth = Math.max(depth, (share * Math.min(across, down)) / 400);
  }
  return depth;
}

export interface Ground {
  /** Height above the water. Negative under water. */
  height: number;
  /** How green the ground is, from about -0.5 to 0.5. */
  moisture: number;
}

/**
 * The land of a plan within a rectangle. The constructor computes what the plan says about seas, rivers, mountains,
 * cities and woods. `at` adds noise and returns the ground at a point. The factors in it are chosen by eye.
 */
export class Terrain {
  private readonly rough: Noise;
  private readonly fine: Noise;
  private readonly wet: Noise;
  // What the plan says about each point, before noise makes it irregular.

  /** Depth in the seas and lakes: positive inside, negative outside. */
  private readonly seaGrid: Grid;
  /** Distance in units from the nearest river bank, negative in the river. */
  private readonly riverGrid: Grid;
  /** Height of mountain ranges: about 1 on their middle line, 0 outside. */
  private readonly rangeGrid: Grid;
  /** 1 where the ground stays free for cities and buildings, 0 far from them. */
  private readonly cityGrid: Grid;
  /** 1 in the middle of a wood, 0 at its edge and outside. */
  private readonly woodGrid: Grid;
  /** Regions with another season, with the depth in each: positive inside, negative outside. */
  private readonly regions: { season: Season; depth: Grid }[];
  readonly rivers: { width: number; way: Spot[] }[];
  readonly roads: Spot[][];

  constructor(
    readonly plan: LandPlan,
    readonly left: number,
    readonly top: number,
    readonly width: number,
    readonly height: number,
  ) {
    [this.rough, this.fine, this.wet] = [1, 2, 3].map((i) => makeNoise(plan.seed * 10 + i));
    this.rivers = (plan.rivers ?? []).map(({ width: wide, way }) => ({
      width: wide,
      way: winding(curve(way), 70, this.fine),
    }));
    this.roads = (plan.roads ?? []).map((way) => winding(curve(way), plan.bendsOfRoads ?? 16, this.rough));
    // Computes a value on a grid over the whole land. `valueIn` is called for each block of cells: it leaves out what
    // is too far away, and returns the function for the points of the block.
    const grid = (step: number, valueIn: (area: Area) => (x: number, y: number) => number) =>
      new Grid(left - 64, top - 64, width + 128, height + 128, step, valueIn);
    const passesNear = (way: Spot[], distance: number) =>
      way.some(
        ([x, y]) =>
          x > left - distance && x < left + width + distance && y > top - distance && y < top + height + distance,
      );
    const rivers = this.rivers.filter(({ way }) => passesNear(way, 420));
    const mountains = (plan.mountains ?? []).map((line) => ({ ...line, way: curve(line.way, 60) }));
    // Neighbouring pieces show no seam if their corners lie on multiples of this step.
    const coarseStep = width < 1000 ? 8 : 16;
    this.seaGrid = grid(coarseStep, () => (x, y) => depthIn(plan.waters ?? [], x, y));
    // The borders of regions are irregular.
    this.regions = Object.entries(plan.regions ?? {}).map(([season, ellipses]) => ({
      season: season as Season,
      depth: grid(
        coarseStep,
        () => (x, y) =>
          depthIn(ellipses, x, y) +
          BORDER_BAYS * (clouds(this.fine, x / 260, y / 230, 3) + 0.4 * clouds(this.rough, x / 60, y / 50, 3)),
      ),
    }));
    this.riverGrid = grid(width > WIDEST_DETAILED ? 16 : 8, (area) => {
      const closeRivers = rivers.flatMap((river) => {
        const part = partNear(river.way, area, river.width / 2 + RIVER_REACH);
        return part ? [{ ...river, part }] : [];
      });
      return (x, y) => {
        let toBank = 999;
        for (const river of closeRivers) {
          const { distance, share: shareFromSource } = nearest(river.way, x, y, river.part);
          // A river is narrow at its source.
          toBank = Math.min(toBank, distance - (river.width / 2) * Math.min(1, 0.4 + shareFromSource * 2.5));
        }
        return toBank;
      };
    });
    // The height of a range falls from its middle line to both sides. Where ranges meet, their heights are added.
    this.rangeGrid = grid(coarseStep, (area) => {
      const closeRanges = mountains.flatMap((range) => {
        const part = partNear(range.way, area, range.width);
        return part ? [{ ...range, part }] : [];
      });
      return (x, y) => {
        let rangeHeight = 0;
        for (const range of closeRanges)
          rangeHeight += range.height * (1 - smooth(0, range.width, nearest(range.way, x, y, range.part).distance));
        return Math.min(1.1, rangeHeight);
      };
    });
    this.cityGrid = grid(coarseStep, () => (x, y) => {
      let share = 0;
      for (const [cx, cy, radius] of plan.places ?? [])
        share = Math.max(share, 1 - smooth(radius * 0.75, radius * 1.7, Math.hypot(x - cx, (y - cy) * 1.35)));
      return share;
    });
    this.woodGrid = grid(coarseStep, () => (x, y) => {
      let share = 0;
      for (const [cx, cy, radius] of plan.woods ?? [])
        share = Math.max(share, 1 - Math.hypot(x - cx, (y - cy) * 1.2) / radius);
      return share;
    });
  }

  /** The distance from the bank of the nearest river. Negative in the river. */
  toRiver(x: number, y: number): number {
    return this.riverGrid.at(x, y) + 2.5 * this.fine(x / 40, y / 40);
  }

  /** The region with another season to which a point is nearest, and the depth in it. The depth is negative outside. */
  regionAt(x: number, y: number): { season: Season; depth: number } | null {
    let nearestRegion: { season: Season; depth: number } | null = null;
    for (const { season, depth: grid } of this.regions) {
      const depth = grid.at(x, y);
      if (!nearestRegion || depth > nearestRegion.depth) nearestRegion = { season, depth };
    }
    return nearestRegion;
  }

  /**
   * The season at a point. Near the border of a region, `chance` from 0 to 1 decides, so that its trees mix with
   * others.
   */
  seasonAt(x: number, y: number, chance = 0.5): Season {
    const region = this.regionAt(x, y);
    const isInside = region && region.depth > (chance - 0.5) * MIXED_BORDER;
    return isInside ? region.season : (this.plan.season ?? 'summer');
  }

  /** 1 in the middle of ground that stays free for a city or building, 0 far from it. */
  cityGroundAt = (x: number, y: number): number => this.cityGrid.at(x, y);
  /** The depth in a mountain range, from 0 at its edge to about 1. */
  depthInRangeAt = (x: number, y: number): number => this.rangeGrid.at(x, y) * (1 - this.cityGrid.at(x, y));
  /** How densely trees stand. Noise adds clearings in woods, and small woods elsewhere. */
  woodDensityAt = (x: number, y: number): number =>
    this.woodGrid.at(x, y) + 0.7 * clouds(this.wet, x / 210, y / 190, 4);
  /** Slowly changing noise. Fields and farms lie where it is high, so that they form groups. */
  farmland = (x: number, y: number): number => clouds(this.fine, x / 170, y / 150, 2);

  /** Whether the ground is neither a slope nor a shore. */
  isEven(x: number, y: number): boolean {
    const { height } = this.at(x, y);
    return height > 0.09 && height < 0.24;
  }

  /** The height and the moisture of the ground at a point. Woods and river banks are greener than other land. */
  at(x: number, y: number): Ground {
    const toRiver = this.toRiver(x, y);
    const rain = clouds(this.wet, x / 520, y / 480, 3);
    const fromWood = 0.22 * Math.max(0, this.woodGrid.at(x, y));
    const fromRiver = 0.12 * (1 - smooth(0, 160, toRiver));
    return { height: this.heightAt(x, y, toRiver), moisture: rain + fromWood + fromRiver };
  }

  /**
   * The height of the ground: negative in seas and rivers, and rising from their shores to the hills and mountains.
   * `toRiver` is the distance from the bank of the nearest river, negative in the river.
   */
  private heightAt(x: number, y: number, toRiver: number): number {
    // 0 on the level ground around cities, 1 far from it.
    const wildness = 1 - this.cityGrid.at(x, y);
    // Positive inside the ellipses that are planned as seas and lakes, negative outside.
    const plannedDepth = this.seaGrid.at(x, y);
    const largeBays = clouds(this.rough, x / 420, y / 380, 2);
    const smallBays = clouds(this.rough, x / 105, y / 95, 4) / 4;
    // Around cities, bays change the shore only a fifth as much.
    const shareOfBays = 0.2 + 0.8 * wildness;
    const bayDepth = (largeBays + smallBays) * BAY_DEPTH * shareOfBays;
    const seaDepth = plannedDepth + bayDepth;
    if (seaDepth > 0) return seaFloor(seaDepth, plannedDepth);
    if (toRiver < 0) return riverBed(toRiver);
    // Small bays are left out here, so that the land behind them rises evenly.
    const fromSea = -plannedDepth - largeBays * BAY_DEPTH;
    return this.landHeight(x, y, wildness, fromSea, toRiver);
  }

  /** The height of land, which is low at seas and rivers and gets its full height at some distance from them. */
  private landHeight(x: number, y: number, wildness: number, fromSea: number, toRiver: number): number {
    const fromShore = smooth(0, 0.34, fromSea) * smooth(0, 90, toRiver);
    const shareAtSea = 0.3 + 0.7 * smooth(0, 0.24, Math.max(fromSea, 0));
    const shareAtRiver = 0.35 + 0.65 * smooth(-10, 130, toRiver);
    return this.hillsAndMountains(x, y, wildness, fromShore) * shareAtSea * shareAtRiver;
  }

  /**
   * The height of the land without its waters. Near cities (`wildness` 0) and at shores (`fromShore` 0) there are only
   * low hills. Both values rise to 1, where mountains have their full height.
   */
  private hillsAndMountains(x: number, y: number, wildness: number, fromShore: number): number {
    const [movedX, movedY] = this.movedByNoise(x, y);
    // From about -1 in a valley to 1 on a hill.
    const hills = clouds(this.rough, movedX / 520, movedY / 430, 5);
    const hillHeight = 0.05 + 0.1 * wildness * fromShore;
    const depthInRange = Math.max(0, this.rangeGrid.at(movedX, movedY) * wildness * fromShore - 0.01);
    return PLAIN_HEIGHT + hills * hillHeight + this.mountainHeight(movedX, movedY, depthInRange);
  }

  /** What a mountain range adds to the height of the land. `depthInRange` is 0 outside and about 1 in its middle. */
  private mountainHeight(x: number, y: number, depthInRange: number): number {
    if (!depthInRange) return 0;
    const crests = ridges(this.rough, x / 340, y / 310, 6);
    return depthInRange * (0.1 + crests * 0.95);
  }

  /**
   * The point at which the hills and mountains of x, y are looked up: a little beside it, so that no edge is straight.
   */
  private movedByNoise(x: number, y: number): Spot {
    return [
      x + clouds(this.fine, x / 420, y / 420, 3) * 120,
      // Another part of the noise, so that both directions are independent.
      y + clouds(this.fine, x / 420 + 31, y / 420 + 9, 3) * 120,
    ];
  }
}
