import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { ManageBasis } from '../../core/ManageBasis';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from '../heroes/HeroDataClass';

export const FREE = 0;
export const BARRED = 1;
export const EXCLUDED = 2;

/** A group of heroes that fights in a city war. */
export class HeroTeam_CityTeamData {
  nTeamID = 0;
  aryHeroID: number[] = [];
}

/** A hero whom the player may put into the team. */
export class HeroTeam_Hero {
  /** Share of his hit points that is left, in percent; -1 where battles leave no wounds. */
  nHeroHpPer = -1;
  nRebirthValue = 0;
  nMaxRebirthValue = 0;
  /** Free, barred by the rules of the battle, or in use elsewhere. */
  nForbiddenType = FREE;
  temHero: RowOf<typeof TemplateReader.HERO> | null = null;
  nCityID = 0;
  teamData = new HeroTeam_CityTeamData();

  constructor(public heroData: HeroDataClass) {}

  isTeamDead(): boolean {
    return ManageBasis.PlayerGroupsData?.getGroups(this.heroData.id)?.nStateSecond === HeroCityWarState.DEAD;
  }
}
