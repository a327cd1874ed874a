export class CrossCartoonData {
  private static _inst: CrossCartoonData | null = null;

  static get inst(): CrossCartoonData {
    return (CrossCartoonData._inst ??= new CrossCartoonData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  IsShowCrossCartoon(_kind: number): boolean {
    return false;
  }
}
