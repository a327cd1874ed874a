export class GodOfWarLogic {
  static receiveLogin(): void {}

  static clearData(): void {}
}
