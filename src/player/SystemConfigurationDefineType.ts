/** Settings of a player that the server keeps: switches are 2 for on and 1 for off. The id of a troop type stands for its locks. */
export enum SystemConfigurationDefineType {
  backgroundMusic = 1,
  backgroundSoundEffect = 2,
  hideVip = 3,
  /** Teams that are dragged over the field map take the free plots on which they stop. */
  defaultQHType = 6,
  /** 1, or the health in ten-thousandths below which a team drinks a potion by itself. */
  useBloodBottleRate = 7,
  /** After a defeat, too. */
  useBloodBottleType = 8,
}
