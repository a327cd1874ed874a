export class ActivityLogic {
  private static _inst: ActivityLogic | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  PercentActDelay = false;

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

  ShowActivityOpeningPanel(_show: boolean, _force: boolean): boolean {
    return false;
  }

  HideAllActivityNotice(): void {}

  ActivityOpeningTime(): void {}
}
