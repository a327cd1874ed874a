export class GuideMain {
  private static _instance: GuideMain | null = null;

  static get instance(): GuideMain {
    return (GuideMain._instance ??= new GuideMain());
  }

  isFirstLogin = false;

  receiveLogin(): void {}

  clearData(): void {}

  isHaveGuide(): boolean {
    return false;
  }

  haveNewGuide(): boolean {
    return false;
  }

  sendSaveGuide(_lastLevel: number, _level: number): void {}

  RunGuide(_group: number): void {}
}
