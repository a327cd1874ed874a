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

  static instLoseTimes = 0;

  static getMaxCityId(): number {
    return 0;
  }

  static getCityIdByInstanceID(_stageId: number): number {
    return 0;
  }

  static getCityFBTM(_cityId: number): unknown[] {
    return [];
  }

  static getIsClearanceByInstanceID(_stageId: number): boolean {
    return false;
  }

  static getFbId(_cityId?: number): number {
    return 0;
  }

  static getNextHeroId(_stageId: number): number {
    return 0;
  }
}
