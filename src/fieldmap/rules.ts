// Rules of the field maps that the client and the server share

export const PER_10000 = 10000;
/** Id of the setting for the speed factor of all marches, in ten-thousandths. */
export const SPEED_FACTOR_SETTING = 801015;
/** Id of the setting for the speed of marches to legendary heroes. */
export const HERO_SPEED_SETTING = 930029;
const TEAM_PLACES = 5;

/**
 * Speed of a march in pixels a second. `heroSpeeds` is the total speed of its heroes, so a team with fewer heroes is
 * slower.
 */
export const marchSpeed = (heroSpeeds: number, factor: number): number =>
  Math.round((heroSpeeds / TEAM_PLACES) * factor);

/** Kinds of marches on the treasure map. `ESCORT`: a cart with goods, which other players can raid. */
export enum MarchKind {
  TEAM = 0,
  ESCORT = -1,
  BOSS = -2,
}

/** What a march on a field map is doing. The server does not send `ATTACK`, `RETREATS`, `ATTACKS` and `ENDED`. */
export enum MarchStatus {
  ATTACK = -2,
  /** The march has left the map. */
  GONE = -1,
  MOVES = 1,
  COLLECTS = 2,
  RETURNS = 3,
  RETREATS = 4,
  /** Stays on a cell. In the king war, also a beaten team that recovers in its start area. */
  STATIONED = 5,
  AMBUSHES = 6,
  /** Stands still while clients show its last fight. */
  FIGHTS = 7,
  ATTACKS = 8,
  ENDED = 10,
}

/** What a march does when it reaches its target. */
export enum Errand {
  GO = 1,
  AMBUSH = 2,
  OCCUPY = 3,
}

/** Kinds of elements: the type of their table row, and `elementType` in messages. */
export enum ElementType {
  REMOVED = -1,
  RESOURCE = 1,
  MONSTER = 2,
  START_AREA = 3,
  HUNTED_MONSTER = 4,
  HUNTED_BOSS = 5,
  WAR_CHEST = 6,
  WAR_GRAIL = 7,
  /** Beacon of the king war, which gives points to the team that holds it. */
  WAR_BEACON = 8,
  LEGENDARY_HERO = 9,
  /** Ruin that several players can search. It covers four cells. */
  RUIN = 10,
  KINGS_TREASURE = 101,
}
/** Types of monsters that a player has tracked down in the monster hunt. */
export const HUNTED_TYPES: readonly number[] = [ElementType.HUNTED_MONSTER, ElementType.HUNTED_BOSS];

/** Kind of a march's fight: the values of `battleType`. */
export enum FightKind {
  MONSTER = 2,
  /** The march attacked another march from an ambush. */
  FROM_AMBUSH = 3,
  HUNT = 4,
  MARCH = 5,
  PLOT = 6,
  /** Plot not taken: the player had too few flags. */
  NO_FLAG = 7,
  AMBUSH = 8,
  /** The march was attacked by another march from an ambush. */
  AMBUSHED = 9,
}

/** Value of `battleResoult` for a fight that the march has won. */
export const FIGHT_WON = 1;

/** The key of the boss's march. Keys of escorts end with `MarchKind.ESCORT`. */
export const BOSS_KEY = String(MarchKind.BOSS);

/** The `collectOrHuntType` of an order to take the plot, whatever element is on the cell. */
export const OCCUPY_PLOT_ORDER = 2;

/** Value of `type` in the table of rewards for points. The war of four servers has its own rewards. */
export const scoreAwardKind = (isOfFour: boolean): number => (isOfFour ? 2 : 1);

/** Id of the grail, the most important element of the king war. */
export const GRAIL_ROW = 1003;
/** Id of the first start area of the treasure map. */
export const FIRST_START_AREA = 3001;
/** The id of a monster on the treasure map is this number plus the monster's level. */
export const MONSTER_ID_BASE = 2000;

const LEVEL_1_POWER = 40_000;
const POWER_GROWTH = 1.16;
/** Power of a monster on the treasure map. */
export const monsterPower = (level: number): number => Math.round(LEVEL_1_POWER * POWER_GROWTH ** (level - 1));
