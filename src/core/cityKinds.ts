// State, size, wars and sides of the cities that legions fight for; client and server share them.

export enum CityState {
  PEACE,
  PROTECTED,
  /** War is declared, and all players know when it begins. */
  DECLARED,
  FOUGHT_FOR,
  ENDING,
}

/** Size of a city. War must be declared on large cities before they are attacked. */
export enum CitySize {
  SMALL = 1,
  LARGE,
}

export enum WarType {
  NONE,
  LEGION,
  /** The attackers are an army of computer players. */
  NPC,
}

export enum Side {
  NONE,
  ATTACK,
  DEFENCE,
}
