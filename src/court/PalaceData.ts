export interface TreasureInfo {
  type: number;
  /** The cells among which it lies. */
  AreaRect: { x: number; y: number; width: number; height: number } | null;
  NoticeTime: number;
  EndTime: number;
}

export class PalaceData {
  private static _inst: PalaceData | null = null;

  static get inst(): PalaceData {
    return (PalaceData._inst ??= new PalaceData());
  }

  TreasureState2 = 0;
  TreasureInfoMap: Map<number, unknown> = new Map();
  /** King's treasures that are announced or open. */
  TreasureOpenNum = 0;

  receiveLogin(): void {}

  clearData(): void {}

  getTreasureByIdx(_index: number, _time: number): TreasureInfo | null {
    return null;
  }

  /** 1 announced, 2 open. */
  TreasureState(_type: number, _time: number): number {
    return 0;
  }

  getTreasureInfo(_id: number): (TreasureInfo & { AreaPos: string }) | null {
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
