import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { ManageBasis } from '../../core/ManageBasis';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from '../heroes/HeroDataClass';

export const FREE = 0;
export const BARRED = 1;
export const EXCLUDED = 2;

/** A troop group that fights in a city war. */
export class HeroTeam_CityTeamData {
  nTeamID = 0;
  aryHeroID: number[] = [];
}

/** A hero in the list of the team window, with the data that decides whether he can join the team. */
export class HeroTeam_Hero {
  /** Remaining hit points in percent; -1 if heroes begin every battle of this type with full hit points. */
  nHeroHpPer = -1;
  nRebirthValue = 0;
  nMaxRebirthValue = 0;
  /** `FREE`, `BARRED` by the rules of the battle, or `EXCLUDED` because he is used elsewhere. */
  nForbiddenType = FREE;
  temHero: RowOf<typeof TemplateReader.HERO> | null = null;
  nCityID = 0;
  teamData = new HeroTeam_CityTeamData();

  constructor(public heroData: HeroDataClass) {}

  isTeamDead(): boolean {
    return ManageBasis.PlayerGroupsData?.getGroups(this.heroData.id)?.nStateSecond === HeroCityWarState.DEAD;
  }
}
