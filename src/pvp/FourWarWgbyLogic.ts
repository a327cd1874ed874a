export class FourWarWgbyLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static hasReport(): boolean {
    return false;
  }
}
