export class MilitaryLogic {
  private static _inst: MilitaryLogic | null = null;

  static get inst(): MilitaryLogic {
    return (MilitaryLogic._inst ??= new MilitaryLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  static sendGetInfo(): void {}

  isShowRedDot(): boolean {
    return false;
  }
}
