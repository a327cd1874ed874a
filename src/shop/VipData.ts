export class VipData {
  private static _inst: VipData | null = null;

  static get inst(): VipData {
    return (VipData._inst ??= new VipData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getVipAnyTimes(_column: string): number {
    return 0;
  }

  getBuyCount(_id: number): number {
    return 0;
  }

  static getVipAnyTimes(_kind: number): number {
    return 0;
  }

  static getBuyCount(_purchaseId: number | string): number {
    return 0;
  }

  isShowRedDot(): boolean {
    return false;
  }

  /** Attempts of a battle that are left today. */
  getSurplusValue(_battleType: number): number {
    return 0;
  }
}
