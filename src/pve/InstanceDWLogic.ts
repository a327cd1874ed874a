export class InstanceDWLogic {
  private static _inst: InstanceDWLogic | null = null;

  static get inst(): InstanceDWLogic {
    return (InstanceDWLogic._inst ??= new InstanceDWLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  sendGetInfo(): void {}

  static sendIsShowTips(): void {}

  /** 1 while a missing attempt keeps the player from a room, 2 once he has bought one. */
  static isLackTime = 0;
}
