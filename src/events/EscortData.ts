export class EscortData {
  private static _inst: EscortData | null = null;

  static get inst(): EscortData {
    return (EscortData._inst ??= new EscortData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  IsDoubleHours(): boolean {
    return false;
  }

  isShowRedDot(): boolean {
    return false;
  }

  isShowEscortRedDot(): boolean {
    return false;
  }
}
