export class InstanceListLogic {
  private static _inst: InstanceListLogic | null = null;

  static get inst(): InstanceListLogic {
    return (InstanceListLogic._inst ??= new InstanceListLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  isShowRedDot(): boolean {
    return false;
  }
}
