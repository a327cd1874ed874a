export class DynastyLogic {
  private static _inst: DynastyLogic | null = null;

  static get inst(): DynastyLogic {
    return (DynastyLogic._inst ??= new DynastyLogic());
  }

  m_data: unknown = null;

  receiveLogin(): void {}

  clearData(): void {}

  getDynastyTruceState(): number {
    return 1;
  }

  isShowRedDot(): boolean {
    return false;
  }

  getStarTime(): number {
    return 0;
  }

  getEndTime(): number {
    return 0;
  }
}
