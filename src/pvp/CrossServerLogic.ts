export class CrossServerLogic {
  private static _inst: CrossServerLogic | null = null;

  static get inst(): CrossServerLogic {
    return (CrossServerLogic._inst ??= new CrossServerLogic());
  }

  scopeType = 0;
  changeAniNum = 0;

  receiveLogin(): void {}

  clearData(): void {}

  isCrossService(): boolean {
    return false;
  }

  getSeason(): number {
    return 0;
  }
}
