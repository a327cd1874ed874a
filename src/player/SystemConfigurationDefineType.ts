/**
 * Ids of settings that the server stores for a player. For a switch, 2 is on and 1 is off. The id of a troop type is a
 * setting too: what the player has locked on the refinement page of these troops.
 */
export enum SystemConfigurationDefineType {
  backgroundMusic = 1,
  backgroundSoundEffect = 2,
  hideVip = 3,
  /** Teams that the player drags across the field map occupy the free plots on which they stop. */
  defaultQHType = 6,
  /** 1 for off. Otherwise the health, in ten-thousandths, below which a team drinks a potion automatically. */
  useBloodBottleRate = 7,
  /** Whether a team also drinks a potion after a defeat. */
  useBloodBottleType = 8,
}

/** Values of the settings that are switches. */
export const SWITCHED_OFF = 1;
export const SWITCHED_ON = 2;
