// What the server and the client reckon alike on the field maps.

export const PER_10000 = 10000;
/** Settings: how fast marches are, per 10000, and how fast towards heroes who stay for a while only. */
export const SPEED_FACTOR_SETTING = 801015;
export const HERO_SPEED_SETTING = 930029;
const PLACES = 5;

/** Pixels a second, from what the speeds of its heroes add up to; an empty place slows a team down. */
export const marchSpeed = (sum: number, factor: number): number => Math.round((sum / PLACES) * factor);

/** What goes about on the treasure map. */
export enum MarchKind {
  TEAM = 0,
  ESCORT = -1,
  BOSS = -2,
}

/** What a march fights for or against: its `battleType`. */
export enum FightKind {
  MONSTER = 2,
  /** The march was hidden and attacked another one. */
  FROM_AMBUSH = 3,
  HUNT = 4,
  MARCH = 5,
  PLOT = 6,
  /** Plot not taken: the player had too few flags. */
  NO_FLAG = 7,
  AMBUSH = 8,
  /** The march was attacked by a hidden one. */
  AMBUSHED = 9,
}

/** The key of the boss's march. Keys of escorts end with `MarchKind.ESCORT`. */
export const BOSS_KEY = String(MarchKind.BOSS);

/** An order for a plot, not for what stands on it. */
export const OCCUPY_PLOT_ORDER = 2;

/** Which rewards for points there are: in the war of four servers others than in all the rest. */
export const scoreAwardKind = (isOfFour: boolean): number => (isOfFour ? 2 : 1);

/** The element of the king war around which it turns. */
export const GRAIL_ROW = 1003;
/** The first start area of the treasure map. */
export const FIRST_START_AREA = 3001;
/** Monsters of the treasure map are elements that follow this id, by their level. */
export const MONSTER_ID_BASE = 2000;

const WEAKEST = 40_000;
const GROWTH = 1.16;
/** The strength of a monster of the treasure map. */
export const monsterPower = (level: number): number => Math.round(WEAKEST * GROWTH ** (level - 1));
