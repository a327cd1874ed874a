export class BuffLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
