/**
 * Hands every caller of `inst` one shared object, created on first access; its methods change no
 * state, and its queries return fixed values: `false` and 0.
 */
export class TriggerGiftLogic {
  private static _inst: TriggerGiftLogic | null = null;

  static get inst(): TriggerGiftLogic {
    return (TriggerGiftLogic._inst ??= new TriggerGiftLogic());
  }

  m_aryItem: unknown[] = [];

  receiveLogin(): void {}

  clearData(): void {}

  static sendGetInfo(): void {}

  isPopPanel(): boolean {
    return false;
  }

  static sendLackRes(_itemId: number): void {}

  updateList(): void {}

  /** Seconds until the first gift is gone. */
  getMinTime(): number {
    return 0;
  }
}
