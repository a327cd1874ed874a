export class WorldMapData {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getWMapBgImgArr(_cityId?: number): string[] {
    return [];
  }

  static getIsCityClearance(_cityId: number): boolean {
    return false;
  }

  static IsRewardsRedPoint(): boolean {
    return false;
  }

  static getMaxCityClearanceId(): number {
    return 0;
  }

  static getCityIsClearance(_cityId: number): boolean {
    return false;
  }
}
