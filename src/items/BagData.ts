export class BagData {
  private static _inst: BagData | null = null;

  static get inst(): BagData {
    return (BagData._inst ??= new BagData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getItemNum(_itemId: number): number {
    return 0;
  }
}
