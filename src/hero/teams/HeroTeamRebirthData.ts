import { ComPublicData } from '../../core/ComPublicData';

/** A team that has fallen in a city war. */
export class HeroTeamRebirth_TeamData {
  nTeamID = 0;
  nCityID = 0;
  aryHeroID: number[] = [];
  nRebirthValue = 0;
  nMaxRebirthValue = 0;
}

export class HeroTeamRebirthData extends ComPublicData {
  aryTeam: HeroTeamRebirth_TeamData[] = [];
}
