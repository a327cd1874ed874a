export class PantheonLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
