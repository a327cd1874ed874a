export class EquipData {
  private static _inst: EquipData | null = null;

  static get inst(): EquipData {
    return (EquipData._inst ??= new EquipData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  initData(): void {}

  curEquipCount = 0;

  isOpenBySuitId(_suitId = 0): boolean {
    return false;
  }

  jumpSetEquip(): void {}

  static parseEquipProp(_data: unknown): { prop: string[] } {
    return { prop: [] };
  }

  /** The colour of a random attribute of a piece. */
  getRandPropColor(_itemId: number, _prop: string): string {
    return '';
  }

  static readonly RED_EQUIP_ENTER = 1;

  getRedByRedType(_kind: number): boolean {
    return false;
  }
}
