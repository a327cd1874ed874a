/** Kinds of gifts from the platform that hosts the game. The host pages use the same numbers. */
export enum ActivitySDKType {
  VIP = 1,
  PHONE,
  WEIDUAN,
  REAL_NAME,
  FOLLOW,
  BOX = 10,
  BOX_DAILY,
}
