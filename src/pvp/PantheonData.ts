/**
 * Holds the state of the pantheon as one shared instance, created the first time `inst` is read.
 */
export class PantheonData {
  private static _inst: PantheonData | null = null;

  static get inst(): PantheonData {
    return (PantheonData._inst ??= new PantheonData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  getChallengeTimes(): number {
    return 0;
  }

  IsNotWorshipped(): boolean {
    return false;
  }
}
