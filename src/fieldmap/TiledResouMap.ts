/** The shown map of the field. */
export class TiledResouMap {
  static inst: TiledResouMap | null = null;

  /** The next move of the map takes the mark away. */
  MoveOffSeleteItem = false;

  static MapJumpToCoordinatePoint(_x: number, _y: number, _tween = false): void {}

  /** Follows a march by the heroes that it consists of. */
  static MapJumpToMarching(_heroUids: string): void {}

  ShowSeleteIlluminate(_x: number, _y: number, _withArrow: boolean): void {}
}
