export class InstanceXBLogic {
  private static _inst: InstanceXBLogic | null = null;

  static get inst(): InstanceXBLogic {
    return (InstanceXBLogic._inst ??= new InstanceXBLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}
}
