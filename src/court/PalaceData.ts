export class PalaceData {
  private static _inst: PalaceData | null = null;

  static get inst(): PalaceData {
    return (PalaceData._inst ??= new PalaceData());
  }

  TreasureState2 = 0;
  TreasureInfoMap: Map<number, unknown> = new Map();

  receiveLogin(): void {}

  clearData(): void {}

  getTreasureInfo(_id: number): { AreaPos: string } | null {
    return null;
  }

  IsShowIdleRed(): boolean {
    return false;
  }

  IsShowKingPalaceRedPiont(): boolean {
    return false;
  }

  getMinisterPowerRed(): boolean {
    return false;
  }

  checkMinisterPowerIsOpen(): boolean {
    return false;
  }
}
