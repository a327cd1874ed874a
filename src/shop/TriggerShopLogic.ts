export class TriggerShopLogic {
  private static _inst: TriggerShopLogic | null = null;

  static get inst(): TriggerShopLogic {
    return (TriggerShopLogic._inst ??= new TriggerShopLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  static sendGetShopInfo(): void {}

  getIsOpenTimesShop(): boolean {
    return false;
  }
}
