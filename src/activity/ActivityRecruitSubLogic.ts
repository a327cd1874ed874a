export class ActivityRecruitSubLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static getRedPoint(): boolean {
    return false;
  }

  static sendRecruitSubInfo(): void {}
}
