export class CampLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendSoldierInfo(): void {}
}
