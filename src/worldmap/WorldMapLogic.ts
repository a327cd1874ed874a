export class WorldMapLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInstInfo(): void {}
}
