export class ShopLogic {
  private static _inst: ShopLogic | null = null;

  static get inst(): ShopLogic {
    return (ShopLogic._inst ??= new ShopLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  static isShowRedDot(): boolean {
    return false;
  }

  static getShopData(_type: number): null {
    return null;
  }

  static sendGetAllShopInfo(): void {}
}
