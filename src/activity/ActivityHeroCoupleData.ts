export class ActivityHeroCoupleData {
  private static _inst: ActivityHeroCoupleData | null = null;

  static get inst(): ActivityHeroCoupleData {
    return (ActivityHeroCoupleData._inst ??= new ActivityHeroCoupleData());
  }

  /** The heroes registered in each set. */
  CoupleInfoMap: Record<string, string[]> = {};
  /** Sets whose reward for all heroes has been taken. */
  ExtraRewardMap: Record<string, boolean> = {};

  receiveLogin(): void {}

  clearData(): void {
    this.CoupleInfoMap = {};
    this.ExtraRewardMap = {};
  }
}
