/** Whether the client has a web page of its own, or another app shows it as one of its small games. */
export enum PcPlatformSubtype {
  Game = 1,
  sGame,
}
