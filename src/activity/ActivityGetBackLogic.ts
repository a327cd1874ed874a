export class ActivityGetBackLogic {
  static rate = 0;
  /** Features whose resources the player can still fetch. */
  static resourcesArr: object[] = [];

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetBackInfo(): void {}
}
