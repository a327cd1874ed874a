export class ActivityRecruitSubLogic {
  /** By kind of subscription: 1 the small one, 2 the great one. */
  static m_data: Record<number, { isOpen: number; /** Milliseconds. */ invalidTime?: number }> = {};

  static receiveLogin(): void {}

  static clearData(): void {}

  static getRedPoint(): boolean {
    return false;
  }

  static sendRecruitSubInfo(): void {}
}
