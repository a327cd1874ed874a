export class WorldMap {
  static MapMoveToCity(_cityId: number, _animated = false): void {}
}
