export class CityWarLogic {
  static cityState = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  static cityWarEnter(_cityId: number): void {}
}
