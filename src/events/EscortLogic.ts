export class EscortLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
