/** When the server must have stored a mark for it to count. Used by `checkComRwdSign`. */
export enum Marked {
  EVER = 0,
  TODAY = 1,
  /** In the present game day, which begins at five in the morning. */
  THIS_GAME_DAY = 2,
}
