/** Ids of head frames (borders around a player's portrait) that have their own rules. */
export enum HeadFrame {
  HOMECOMER = 42,
}
