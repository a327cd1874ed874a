export class EveDemonArmyData {
  private static _inst: EveDemonArmyData | null = null;

  static get inst(): EveDemonArmyData {
    return (EveDemonArmyData._inst ??= new EveDemonArmyData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  isShowRedPoint(): boolean {
    return false;
  }
}
