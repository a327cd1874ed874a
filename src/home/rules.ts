import { GameDataConfig } from '../core/GameDataConfig';
import { BuildingId } from './BuildingId';

// Rules for the buildings of a city and their plots, which client and server share. A plot (`land`) is a numbered place in
// the city. What stands there has a building id (`build`) and a level.

// Kinds of buildings

/** Value of `type` in the table of buildings for buildings that can be demolished. */
export const REMOVABLE_TYPE = 1001;

/**
 * Value of `subfun` in the table of buildings for those without levels, such as the tavern. They have no ring of
 * buttons.
 */
export const WITHOUT_LEVELS = '0';

/** Names of the buttons in the ring around a building. */
export const RingButton = {
  INFO: 'btn_fun1',
  /** Upgrades the building, or speeds up its construction. */
  UPGRADE: 'btn_fun2',
  DEMOLISH: 'btn_fun4',
  /** Opens what only this building has, such as the technologies of the academy. */
  SPECIAL: 'btn_fun10',
} as const;

// What can be built where

/** Columns in the table of the great hall that limit the number of each resource building. */
export const LIMIT_COLUMNS: Record<number, 'field' | 'house' | 'wood' | 'stone' | 'iron' | 'msilver' | 'mgold'> = {
  [BuildingId.FARM]: 'field',
  [BuildingId.HOUSES]: 'house',
  [BuildingId.LUMBER_CAMP]: 'wood',
  [BuildingId.QUARRY]: 'stone',
  [BuildingId.IRON_MINE]: 'iron',
  [BuildingId.SILVER_WORKS]: 'msilver',
  [BuildingId.GOLD_WORKS]: 'mgold',
};

export const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const RESOURCE_BUILDINGS = range(BuildingId.FARM, BuildingId.IRON_MINE);
const TREASURE_BUILDINGS = range(BuildingId.SILVER_WORKS, BuildingId.GOLD_WORKS);
/**
 * First and last id, in the table of map positions, of the plots with a special use in a season (a contest of four
 * servers). These plots belong to the desert, the third city skin.
 */
const FIRST_SEASON_PLACE = 3030;
const LAST_SEASON_PLACE = 3033;

/** Id of the table row with the map position of a plot. Each city skin (`look`) has its own rows. */
export const placeOf = (look: number, land: number): number => 1000 * look + land;

/** Number of the plot that a row with a map position belongs to. `place`: result of `placeOf`. */
export const landOf = (place: number): number => place % 1000;

/** Whether only treasure buildings can stand on a plot during a season. `place`: result of `placeOf`. */
export const isSeasonPlace = (place: number): boolean => place >= FIRST_SEASON_PLACE && place <= LAST_SEASON_PLACE;

/** Ids of the buildings that can be built on an empty plot. */
export function buildingsFor(place: number, season: boolean): number[] {
  if (season && isSeasonPlace(place)) return TREASURE_BUILDINGS;
  return season ? [...RESOURCE_BUILDINGS, ...TREASURE_BUILDINGS] : RESOURCE_BUILDINGS;
}

// The next level of a building

/** Kinds of conditions for a level of a building. */
export const ConditionKind = {
  BUILDING: GameDataConfig.BUILD_UPLEVEL_NEED_JIAN_ZHU,
  PLAYER_LEVEL: GameDataConfig.BUILD_UPLEVEL_NEED_PLAYER_LEVEL,
  /** The player has reached the level that opens a function of the game. */
  FUNCTION: GameDataConfig.BUILD_UPLEVEL_NEED_FUN_ID,
  RESOURCE: GameDataConfig.BUILD_UPLEVEL_NEED_ITEM,
} as const;

/** Obstacle to the next level of a building. If there are several, the one with the highest value counts. */
export enum Obstacle {
  NONE = 0,
  RESOURCES = 1,
  BUILDING = 2,
  PLAYER_LEVEL = 3,
  TOP_LEVEL = 4,
}

export interface Candidate {
  obstacle: Obstacle;
  level: number;
  build: number;
  land: number;
}

/** Order in which buildings are upgraded: first by obstacle, then by level. */
export const compareCandidates = (a: Candidate, b: Candidate): number =>
  a.obstacle - b.obstacle || a.level - b.level || a.build - b.build || a.land - b.land;

// Harvest, automatic building and prosperity

/** Id of the setting for the most seconds of automatic building that the player can store. */
export const MOST_AUTOMATIC = 701091;

/** Id of the setting for the seconds of production after which a harvest is possible. */
export const HARVEST_FROM = 701038;

/** Prosperity bonus including the bonus of the territory. `rate` is in ten-thousandths. */
export const withTerritory = (flat: number, rate: number): number => Math.floor((flat * (10000 + rate)) / 10000);
