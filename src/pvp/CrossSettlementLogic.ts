export class CrossSettlementLogic {
  private static _inst: CrossSettlementLogic | null = null;

  static get inst(): CrossSettlementLogic {
    return (CrossSettlementLogic._inst ??= new CrossSettlementLogic());
  }

  isShowSettlement = false;
  crossShowState = 0;

  receiveLogin(): void {}

  clearData(): void {}

  static sendCrossServerResult(): void {}
}
