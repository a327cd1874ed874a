/**
 * Lazily created singleton whose login, clear and send hooks do nothing and which reports that no
 * settlement is showing.
 */
export class CrossSettlementLogic {
  private static _inst: CrossSettlementLogic | null = null;

  static get inst(): CrossSettlementLogic {
    return (CrossSettlementLogic._inst ??= new CrossSettlementLogic());
  }

  crossShowState = 0;

  receiveLogin(): void {}

  clearData(): void {}

  isShowSettlement(): boolean {
    return false;
  }

  static sendCrossServerResult(): void {}
}
