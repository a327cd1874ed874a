export class WorldBossData {
  private static _inst: WorldBossData | null = null;

  static get inst(): WorldBossData {
    return (WorldBossData._inst ??= new WorldBossData());
  }

  worldBossOpenId = 0;
  worldBossStatuInfo: { state: number } | null = null;

  receiveLogin(): void {}

  clearData(): void {}

  isShowRedPoint(): boolean {
    return false;
  }

  static readonly WMAPBoss = 1;
  static readonly RMAPBoss = 2;
}
