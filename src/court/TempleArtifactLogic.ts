export class TempleArtifactLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getAllRedePoint(): boolean {
    return false;
  }

  static redForCanUp(): boolean {
    return false;
  }

  static getRedPoint(): boolean {
    return false;
  }

  static sendWeaponInfo(): void {}
}
