/** Pages of the web platform that hosts the game. `ActivitySdkLogic.clickJumpByType` opens them. */
export enum PlatformPage {
  NONE = -1,
  VIP = 0,
  DESKTOP_PROGRAM = 1,
  PHONE = 2,
  NAME = 4,
}
