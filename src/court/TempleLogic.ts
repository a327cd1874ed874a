export class TempleLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendDrumSpectrumReq(_type: number, _id: number, _place: number): void {}
}
