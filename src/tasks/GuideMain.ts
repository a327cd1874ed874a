/**
 * Shared instance, created on first access to `instance`, that answers false to both guide queries
 * whatever the level; its other methods do nothing.
 */
export class GuideMain {
  private static _instance: GuideMain | null = null;

  static get instance(): GuideMain {
    return (GuideMain._instance ??= new GuideMain());
  }

  isFirstLogin = false;

  receiveLogin(): void {}

  clearData(): void {}

  isHaveGuide(_lastLevel?: number): boolean {
    return false;
  }

  haveNewGuide(_lastLevel: number): boolean {
    return false;
  }

  sendSaveGuide(_lastLevel: number, _level: number): void {}

  RunGuide(_group: number): void {}
}
