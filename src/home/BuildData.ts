export class BuildData {
  private static _instance: BuildData | null = null;

  static get instance(): BuildData {
    return (BuildData._instance ??= new BuildData());
  }

  m_nSkinID = 1;
  m_aryLandData: { id: number; landID: number; isHarvest(): boolean; isProduceFull(): boolean }[] = [];
  m_nAutoCreateEndTime = 0;
  m_strAutoCreateLog = '';

  receiveLogin(): void {}

  clearData(): void {}

  static isHarvest(): boolean {
    return false;
  }

  isHaveAutoCreateResult(): boolean {
    return false;
  }

  static getTechQueUseNum(): number {
    return 0;
  }

  static getBuildInfoByBuildID(_buildId: number): null {
    return null;
  }

  updateBuildLock(): void {}

  getBuildByBuildID(_buildId: number, _filter?: string): object | null {
    return null;
  }

  getBuildByBuildKey(_key: string, _value: number, _filter?: string): object | null {
    return null;
  }

  getBuildByBuildType(_type: number, _filter?: string): object | null {
    return null;
  }

  static getBuildQueUseNum(): boolean {
    return false;
  }
}
