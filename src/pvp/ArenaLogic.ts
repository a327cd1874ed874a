export class ArenaLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }
}
