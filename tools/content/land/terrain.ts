import { type Area, curve, Grid, nearest, partNear, type Spot, winding } from './lines';
import type { Season } from './ground';
import { clouds, makeNoise, type Noise, ridges, smooth } from './noise';

/** Positions of waters, mountains, woods, places and roads on a map, in units. */
export interface LandPlan {
  seed: number;
  season?: Season;
  width: number;
  height: number;
  /** Seas and lakes: middle, half the width and half the height. */
  waters?: [x: number, y: number, across: number, down: number][];
  rivers?: { width: number; way: Spot[] }[];
  mountains?: { width: number; height: number; way: Spot[] }[];
  woods?: [x: number, y: number, radius: number][];
  /** Flat ground that stays free for cities and buildings. */
  places?: [x: number, y: number, radius: number][];
  roads?: Spot[][];
  /** Straight paved streets between the buildings of a city. */
  streets?: Spot[][];
}

/** Distance from a river, in units, up to which it shapes the land. */
const RIVER_REACH = 200;
/** If the land is wider than this number of units, it is shown so small that its rivers need less detail. */
const WIDEST_DETAILED = 6000;

export interface Ground {
  /** Height above the water. Negative under water. */
  height: number;
  /** How green the ground is, from about -0.5 to 0.5. */
  moisture: number;
}

/** The land of a plan within a rectangle. */
export class Terrain {
  private readonly rough: Noise;
  private readonly fine: Noise;
  private readonly wet: Noise;
  private readonly water: Grid;
  private readonly river: Grid;
  private readonly range: Grid;
  private readonly place: Grid;
  private readonly wood: Grid;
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
    this.roads = (plan.roads ?? []).map((way) => winding(curve(way), 16, this.rough));
    const grid = (step: number, valueIn: (area: Area) => (x: number, y: number) => number) =>
      new Grid(left - 64, top - 64, width + 128, height + 128, step, valueIn);
    const near = (way: Spot[], by: number) =>
      way.some(([x, y]) => x > left - by && x < left + width + by && y > top - by && y < top + height + by);
    const rivers = this.rivers.filter(({ way }) => near(way, 420));
    const mountains = (plan.mountains ?? []).map((one) => ({ ...one, way: curve(one.way, 60) }));
    // Neighbouring pieces show no seam if their corners lie on multiples of this step.
    const coarse = width < 1000 ? 8 : 16;
    this.water = grid(coarse, () => (x, y) => {
      let open = -1;
      for (const [cx, cy, across, down] of plan.waters ?? []) {
        const share = 1 - Math.hypot((x - cx) / across, (y - cy) / down);
        open = Math.max(open, (share * Math.min(across, down)) / 400);
      }
      return open;
    });
    this.river = grid(width > WIDEST_DETAILED ? 16 : 8, (area) => {
      const close = rivers.flatMap((one) => {
        const part = partNear(one.way, area, one.width / 2 + RIVER_REACH);
        return part ? [{ ...one, part }] : [];
      });
      return (x, y) => {
        let bank = 999;
        for (const one of close) {
          const { distance, share } = nearest(one.way, x, y, one.part);
          // A river is narrow at its source.
          bank = Math.min(bank, distance - (one.width / 2) * Math.min(1, 0.4 + share * 2.5));
        }
        return bank;
      };
    });
    this.range = grid(coarse, (area) => {
      const close = mountains.flatMap((one) => {
        const part = partNear(one.way, area, one.width);
        return part ? [{ ...one, part }] : [];
      });
      return (x, y) => {
        let range = 0;
        for (const one of close)
          range += one.height * (1 - smooth(0, one.width, nearest(one.way, x, y, one.part).distance));
        return Math.min(1.1, range);
      };
    });
    this.place = grid(coarse, () => (x, y) => {
      let share = 0;
      for (const [cx, cy, radius] of plan.places ?? [])
        share = Math.max(share, 1 - smooth(radius * 0.75, radius * 1.7, Math.hypot(x - cx, (y - cy) * 1.35)));
      return share;
    });
    this.wood = grid(coarse, () => (x, y) => {
      let share = 0;
      for (const [cx, cy, radius] of plan.woods ?? [])
        share = Math.max(share, 1 - Math.hypot(x - cx, (y - cy) * 1.2) / radius);
      return share;
    });
  }

  /** The distance from the bank of the nearest river. Negative in the river. */
  toRiver(x: number, y: number): number {
    return this.river.at(x, y) + 2.5 * this.fine(x / 40, y / 40);
  }

  /** 1 in the middle of ground that stays free for a city or building, 0 far from it. */
  inPlace = (x: number, y: number): number => this.place.at(x, y);
  /** The depth in a mountain range, from 0 at its edge to about 1. */
  inRange = (x: number, y: number): number => this.range.at(x, y) * (1 - this.place.at(x, y));
  inWood = (x: number, y: number): number => this.wood.at(x, y) + 0.7 * clouds(this.wet, x / 210, y / 190, 4);
  /** Slowly changing noise. Fields and farms lie where it is high, so that they form groups. */
  farmland = (x: number, y: number): number => clouds(this.fine, x / 170, y / 150, 2);

  /** Whether the ground is neither a slope nor a shore. */
  isEven(x: number, y: number): boolean {
    const { height } = this.at(x, y);
    return height > 0.09 && height < 0.24;
  }

  at(x: number, y: number): Ground {
    const { rough, fine } = this;
    const bendX = x + clouds(fine, x / 420, y / 420, 3) * 120;
    const bendY = y + clouds(fine, x / 420 + 31, y / 420 + 9, 3) * 120;
    const free = 1 - this.place.at(x, y);
    const open = this.water.at(x, y);
    const broad = clouds(rough, x / 420, y / 380, 2);
    const jagged = broad + clouds(rough, x / 105, y / 95, 4) / 4;
    const sea = open + jagged * 0.85 * (0.2 + 0.8 * free);
    const bank = this.toRiver(x, y);
    // The land rises evenly behind the shore, even where the shore is jagged.
    const inland = -open - broad * 0.85;
    const shore = smooth(0, 0.34, inland) * smooth(0, 90, bank);
    const mountain = Math.max(0, this.range.at(bendX, bendY) * free * shore - 0.01);
    const crests = mountain ? ridges(rough, bendX / 340, bendY / 310, 6) : 0;
    const hills = clouds(rough, bendX / 520, bendY / 430, 5);
    let height = 0.13 + hills * (0.05 + 0.1 * free * shore) + mountain * (0.1 + crests * 0.95);
    height = height * (0.3 + 0.7 * smooth(0, 0.24, Math.max(inland, 0))) * (0.35 + 0.65 * smooth(-10, 130, bank));
    // Far from the shore, the ground under water is flat.
    if (sea > 0) height = -Math.min(sea, 0.05 + Math.max(0, open) * 0.8) * 0.6;
    else if (bank < 0) height = Math.max(-0.05, bank * 0.004) - 0.004;
    return {
      height,
      moisture:
        clouds(this.wet, x / 520, y / 480, 3) +
        0.22 * Math.max(0, this.wood.at(x, y)) +
        0.12 * (1 - smooth(0, 160, bank)),
    };
  }
}
