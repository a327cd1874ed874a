interface HeldTroop {
  uid: number;
  aryPhantomCards: unknown[];
}

export class CampData {
  private static _inst: CampData | null = null;

  static get inst(): CampData {
    return (CampData._inst ??= new CampData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  isOpenCamp(_armyId?: number): boolean {
    return false;
  }

  getCamp(_armyId: number): HeldTroop | null {
    return null;
  }

  getCampByUid(_uid: number): HeldTroop | null {
    return null;
  }

  getArmySoulNum(_troop: object, _star: object | undefined, _kind = 0): number {
    return 0;
  }

  getactParam(_skillId: number, _text = '', _mode = 0): string {
    return '';
  }
}
