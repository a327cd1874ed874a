/** A page of its own, or a page inside a mini-game container. */
export enum PcPlatformSubtype {
  Game = 1,
  sGame,
}
