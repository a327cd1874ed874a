interface HeldActivity {
  activityId: number;
  getTemplateName(): string;
}

export class ActivityLogic {
  private static _inst: ActivityLogic | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  PercentActDelay = false;
  /** The openings are watched for in this login. */
  ActivityOpeningTime = false;

  receiveLogin(): void {}

  clearData(): void {}

  static sendGetAllActivityBaseInfo(): void {}

  openActionWnd(_tab: number): void {}

  getPopActID(): number {
    return 0;
  }

  isPopPanel(): boolean {
    return false;
  }

  getPreloadingResources(): string[] {
    return [];
  }

  ShowActivityOpeningPanel(_show = true, _force = false): boolean {
    return false;
  }

  HideAllActivityNotice(): void {}

  isPayFirst(): number {
    return 0;
  }

  /** The held activity of an activity tab or panel. */
  getDataByPanelID(_panelId: number): HeldActivity | null {
    return null;
  }

  getDataByDefineID(_defineId: number): HeldActivity | null {
    return null;
  }

  isStart(_activityId: number, _skipGate = false): boolean {
    return false;
  }

  getPanelIDByActID(_activityId: number): number {
    return 0;
  }

  static isThreeDayTargetHaveShop(_itemId: number): boolean {
    return false;
  }

  static findRewardItem(_activityId: number, _itemId: number): boolean {
    return false;
  }

  static getActivityRecruitID(): number {
    return 0;
  }

  static getActivityGodRecruitHeroIDs(): (number | string)[] {
    return [];
  }

  static getActivityGodRecruitArmyIDs(): (number | string)[] {
    return [];
  }

  static getPayFirstHeroTab(_type: number, _id: number): number {
    return -1;
  }
}
