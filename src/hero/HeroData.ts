interface OwnedHero {
  id: number;
  uid: number;
  lv: number;
  rank: number;
  star: number;
  potential: number;
  strength: number;
  itArmy: number;
  aryPhantomCards: unknown[];
}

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

  getHeroById(_heroId: number): OwnedHero | null {
    return null;
  }

  getHeroByUid(_uid: number): OwnedHero | null {
    return null;
  }

  HeroUidToId(_uid: number): number {
    return 0;
  }

  static HeroUidToId(_uid: number): number {
    return 0;
  }

  static HeroSkillLv = 1;
  static readonly HERO_JOB: string[] = [];

  static getTipName(_tipId: number | string): string {
    return '';
  }

  static getCountry(_country: number | string): { text: string; icon: string } {
    return { text: '', icon: '' };
  }

  static getJobName(_job: number | string): string {
    return '';
  }

  /** The skills that a hero fights with, the power skill first. */
  static getHeroFightingSkill(_heroId: number | string): (number | string)[] {
    return [];
  }

  static getSkillDesc(_skillId: number | string, _level = 1, _heroId: number | string = 0, _text = '', _flag = 0): string {
    return '';
  }

  static getTempleDesc(_skillId: number | string, _level = 1, _prefix = '', _flag = 0): string {
    return '';
  }

  static getHeroNum(): number {
    return 0;
  }

  /** The food that a battle costs. */
  static getCombatNeedFood(_heroes: number, _type: number, _level = 0): number {
    return 0;
  }

  /** Souls for a star: 0 to reach it, 1 to recruit the hero, 2 that a second one gives back. */
  static getHeroSoulNum(_hero: object, _star: object | undefined, _kind = 0): number {
    return 0;
  }

  /** Leads to where silver comes from. */
  static getMoneyFrom(_silver: number): void {}

  static getSkillSDesc(_skillId: number | string, _level = 1, _heroId: number | string = 0, _flag = 0): string {
    return '';
  }

  static getSkillStarTip(_skillIndex: number, _heroId: number, _kind: number): string {
    return '';
  }

  /** Added once to the power of a team. */
  static getOtherPower(): number {
    return 0;
  }
}
