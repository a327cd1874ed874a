import { ComPublicData } from '../../core/ComPublicData';

/** A team that was defeated in a city war, with the number of its revivals and their limit. */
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
