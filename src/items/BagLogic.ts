export class BagLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendBagInfo(): void {}

  static sendSmithyGetQuickSaveEquipReq(): void {}
}
