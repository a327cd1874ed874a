export class ActivityCrossPreheatLogic {
  static getShopRedPoint(): boolean {
    return false;
  }
}
