export class HeroTeam {
  static readonly MAX_HERO_VALUE = 5;

  static getHeroList(): { id: number; uid: number; strength: number }[] {
    return [];
  }
}
