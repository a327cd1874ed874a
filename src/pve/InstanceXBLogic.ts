/**
 * Provides one shared instance, created on first access, whose check answers false; `sendCreTeam`
 * is static and needs no instance.
 */
export class InstanceXBLogic {
  private static _inst: InstanceXBLogic | null = null;

  static get inst(): InstanceXBLogic {
    return (InstanceXBLogic._inst ??= new InstanceXBLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  checkIsInFb(): boolean {
    return false;
  }

  static sendCreTeam(_teams: string): void {}
}
