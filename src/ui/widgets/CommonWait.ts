export class CommonWait {
  static starWait(_type: string, _delayShowTime = 800, _maxShowTime = 2000): void {}

  static stopWait(_type: string): void {}
}
