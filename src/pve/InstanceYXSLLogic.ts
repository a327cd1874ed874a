/**
 * Holds a replaceable static `data` object whose initial check answers false for every stage.
 */
export class InstanceYXSLLogic {
  static data: { getIsUnLockLevel(stageId: number): boolean } = { getIsUnLockLevel: () => false };

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetYXSLInfo(): void {}
}
