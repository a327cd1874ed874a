export class WorldBossData {
  private static _inst: WorldBossData | null = null;

  static get inst(): WorldBossData {
    return (WorldBossData._inst ??= new WorldBossData());
  }

  worldBossOpenId = 0;
  worldBossStatuInfo: { state: number; time: number } | null = null;
  worldBossInfo: { buffCount: number } | null = null;

  receiveLogin(): void {}

  clearData(): void {}

  IsGetDamageRewards(): boolean {
    return false;
  }

  isShowRedPoint(): boolean {
    return false;
  }

  static readonly WMAPBoss = 1;
  static readonly RMAPBoss = 2;
}
