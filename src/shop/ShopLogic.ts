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

  static getShopResBundle(_resourceId: number): { temShop: { item: string } }[] {
    return [];
  }

  /** 0 when the shop sells the item now, -1 when it has none, else the legion level that it needs. */
  static getHaveShopItem(_type: number, _itemId: number): number {
    return -1;
  }

  static isShowRedDotLegionCityWar(): boolean {
    return false;
  }
}
