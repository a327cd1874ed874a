/**
 * Holds empty actions and two queries that answer false in every case.
 */
export class GuideWeak {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isAddWeakGuid(): boolean {
    return false;
  }

  static addWeakGuid(): void {}

  static removeWeakGuid(): void {}

  static isWeakGuid(): boolean {
    return false;
  }
}
