export class TriggerShopLogic {
  private static _inst: TriggerShopLogic | null = null;

  static get inst(): TriggerShopLogic {
    return (TriggerShopLogic._inst ??= new TriggerShopLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  static sendGetShopInfo(): void {}

  /** True while there is no such shop to show. */
  getIsOpenTimesShop(): boolean {
    return true;
  }

  updateList(): void {}

  getMinTime(): number {
    return 0;
  }
}
