/** Whose look a phantom skin changes: the first field of `mod` in the table `HERO_SkIN`. */
export enum SkinKind {
  ANY_HERO = 1,
  HERO = 4,
  MOUNT = 10,
  TROOP = 13,
}
