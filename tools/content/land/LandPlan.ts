import { type Spot } from './lines';
import type { Season } from './palettes';

/** A part of the land: its middle, half its width and half its height. */
export type Ellipse = [x: number, y: number, across: number, down: number];

/** Positions of waters, mountains, woods, places and roads on a map, in units. */
export interface LandPlan {
  seed: number;
  season?: Season;
  /** Regions with another season than the rest of the land. */
  regions?: Partial<Record<Season, Ellipse[]>>;
  width: number;
  height: number;
  /** Seas and lakes. */
  waters?: Ellipse[];
  rivers?: { width: number; way: Spot[] }[];
  mountains?: { width: number; height: number; way: Spot[] }[];
  woods?: [x: number, y: number, radius: number][];
  /** Flat ground that stays free for cities and buildings. */
  places?: [x: number, y: number, radius: number][];
  roads?: Spot[][];
  /** Width of the bends of roads, in units. */
  bendsOfRoads?: number;
  /** Straight paved streets between the buildings of a city. */
  streets?: Spot[][];
}
