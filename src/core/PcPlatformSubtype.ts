/** Whether the client runs on a page of its own or inside a mini-game container. */
export enum PcPlatformSubtype {
  Game = 1,
  sGame,
}
