export class InstanceDWLogic {
  private static _inst: InstanceDWLogic | null = null;

  static get inst(): InstanceDWLogic {
    return (InstanceDWLogic._inst ??= new InstanceDWLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  sendGetInfo(): void {}

  static sendIsShowTips(): void {}
}
