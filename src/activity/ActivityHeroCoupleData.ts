export class ActivityHeroCoupleData {
  private static _inst: ActivityHeroCoupleData | null = null;

  static get inst(): ActivityHeroCoupleData {
    return (ActivityHeroCoupleData._inst ??= new ActivityHeroCoupleData());
  }

  receiveLogin(): void {}

  clearData(): void {}
}
