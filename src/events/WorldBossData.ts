export class WorldBossData {
  private static _inst: WorldBossData | null = null;

  static get inst(): WorldBossData {
    return (WorldBossData._inst ??= new WorldBossData());
  }

  worldBossOpenId = 0;
  worldBossStatuInfo: unknown = null;

  receiveLogin(): void {}

  clearData(): void {}

  isShowRedPoint(): boolean {
    return false;
  }
}
