export class CityLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendCityPosCommon(_type: number, _param = ''): void {}
}
