export class PropertySLogic {
  private static _inst: PropertySLogic | null = null;

  static get inst(): PropertySLogic {
    return (PropertySLogic._inst ??= new PropertySLogic());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getTotalAttr(_id: number): number {
    return 0;
  }

  static sendGetInfo(): void {}
}
