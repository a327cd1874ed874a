import { GameDataConfig } from '../core/GameDataConfig';
import { Setting, type SettingId } from '../core/settings';

/** The type of buildings that can be pulled down. */
export const REMOVABLE = 1001;

/** What keeps a building from its next level; of several the worst counts. */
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

/** What can be built comes first, then the lowest. */
export const compareCandidates = (a: Candidate, b: Candidate): number =>
  a.obstacle - b.obstacle || a.level - b.level || a.build - b.build || a.land - b.land;

/** Columns of the great hall's table: how many of a resource building it allows. */
export const ALLOWED: Record<number, 'field' | 'house' | 'wood' | 'stone' | 'iron' | 'msilver' | 'mgold'> = {
  [GameDataConfig.BUILD_ID_NONG_TIAN]: 'field',
  [GameDataConfig.BUILD_ID_MIN_HU]: 'house',
  [GameDataConfig.BUILD_ID_FA_MU_CHANG]: 'wood',
  [GameDataConfig.BUILD_ID_CAI_SHI_CHANG]: 'stone',
  [GameDataConfig.BUILD_ID_TIE_KUANG_CHANG]: 'iron',
  [GameDataConfig.BUILD_ID_MI_YIN]: 'msilver',
  [GameDataConfig.BUILD_ID_SI_JIN]: 'mgold',
};

const { BUILD_ID_NONG_TIAN, BUILD_ID_TIE_KUANG_CHANG, BUILD_ID_MI_YIN, BUILD_ID_SI_JIN } = GameDataConfig;
export const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const RESOURCE_BUILDINGS = range(BUILD_ID_NONG_TIAN, BUILD_ID_TIE_KUANG_CHANG);
const TREASURE_BUILDINGS = range(BUILD_ID_MI_YIN, BUILD_ID_SI_JIN);
/** Of the city of the desert. */
const FIRST_SEASON_PLACE = 3030;
const LAST_SEASON_PLACE = 3033;

/** The row of a plot in the table of places: each look of the city has its own. */
export const placeOf = (look: number, land: number): number => 1000 * look + land;

/** Places that yield nothing but treasure while a season lasts. */
export const isSeasonPlace = (place: number): boolean => place >= FIRST_SEASON_PLACE && place <= LAST_SEASON_PLACE;

/** What can be built on a free plot. */
export function buildingsFor(place: number, season: boolean): number[] {
  if (season && isSeasonPlace(place)) return TREASURE_BUILDINGS;
  return season ? [...RESOURCE_BUILDINGS, ...TREASURE_BUILDINGS] : RESOURCE_BUILDINGS;
}

/** Automatic building can be stored for so many seconds. */
export const MOST_AUTOMATIC = 701091;

/** Seconds of production that are worth a harvest. */
export const HARVEST_FROM = 701038;

/** In place of a resource's id: seconds that a building or a research still takes. */
export const BUILDING_TIME = -1;
export const RESEARCH_TIME = -2;

/** Gold that makes up for what is missing of a resource, or for waiting. */
export function getResExchangeGold(id: number, amount: number, setting: (id: SettingId) => number): number {
  if (id > 0) {
    // Nothing else can be had for gold.
    if (id < GameDataConfig.RESOURCE_ID_SILVER || id > GameDataConfig.RESOURCE_ID_TIE) return 0;
    const price = Setting.SILVER_PER_GOLD + id - GameDataConfig.RESOURCE_ID_SILVER;
    return Math.ceil(amount / setting(price as SettingId));
  }
  const free = setting(id === RESEARCH_TIME ? Setting.FREE_RESEARCH_SECONDS : Setting.FREE_BUILDING_SECONDS);
  return Math.ceil(Math.max(amount - free, 0) / setting(Setting.SECONDS_PER_GOLD));
}

/** Gold for a building or a research that is to be done at once: for its time, and for the resources that the player lacks. */
export function priceOfHaste(
  seconds: number,
  lacks: readonly { id: number; count: number }[],
  setting: (id: SettingId) => number,
  time = BUILDING_TIME,
): number {
  return lacks.reduce(
    (sum, { id, count }) => sum + getResExchangeGold(id, count, setting),
    getResExchangeGold(time, seconds, setting),
  );
}

/** What a larger territory makes of the bonus of prosperity; `rate` is a share in ten-thousandths. */
export const withTerritory = (flat: number, rate: number): number => Math.floor((flat * (10000 + rate)) / 10000);
