export class RechargeLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static isBuyZSK(): boolean {
    return false;
  }

  static isWeekCard(): boolean {
    return false;
  }

  static isMonthCard(): boolean {
    return false;
  }

  static isLeftTime(): boolean {
    return false;
  }

  static getRechargeTimes(): number {
    return 0;
  }

  /** Whether what the player has recharged reaches an amount. */
  static isExceedIngots(_amount: number): boolean {
    return false;
  }

  static init(): void {}

  static sendPlayerRechargeInfo(): void {}

  /** Whether the player holds the card that allows the fastest battles. */
  static judgeCardValid(): boolean {
    return false;
  }
}
