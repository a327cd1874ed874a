export class SmithyData {
  private static _inst: SmithyData | null = null;

  static get inst(): SmithyData {
    return (SmithyData._inst ??= new SmithyData());
  }

  receiveLogin(): void {}

  clearData(): void {}
}
