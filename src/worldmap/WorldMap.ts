export class WorldMap {
  static MapMoveToCity(_cityId: number, _select = false, _animate = true, _hidePanels = false): void {}
}
