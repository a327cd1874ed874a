export class ActivityPrivilegeLogic {
  private static _inst: ActivityPrivilegeLogic | null = null;

  static get inst(): ActivityPrivilegeLogic {
    return (ActivityPrivilegeLogic._inst ??= new ActivityPrivilegeLogic());
  }

  m_data: { open: boolean } = { open: false };

  receiveLogin(): void {}

  clearData(): void {}

  static isRYTX(): boolean {
    return false;
  }

  static sendGetInfo(): void {}

  static sendFreeGloryPrivilege(): void {}
}
