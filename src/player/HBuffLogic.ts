export class HBuffLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
