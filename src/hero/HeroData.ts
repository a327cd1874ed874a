export class HeroData {
  private static _inst: HeroData | null = null;

  static get inst(): HeroData {
    return (HeroData._inst ??= new HeroData());
  }

  receiveLogin(): void {}

  clearData(): void {}

  static isOpenTalent(): boolean {
    return false;
  }

  getHeroById(_heroId: number): null {
    return null;
  }

  getHeroByUid(_uid: number): null {
    return null;
  }

  HeroUidToId(_uid: number): number {
    return 0;
  }

  static HeroUidToId(_uid: number): number {
    return 0;
  }
}
