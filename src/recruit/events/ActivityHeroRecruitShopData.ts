import { ComPublicData } from '../../core/ComPublicData';

/** The shops for the hero of the event. Values of the column `type`. */
export enum HeroShop {
  EXCHANGES = 1,
  GIFTS,
}

export class ActivityHeroRecruitShopData extends ComPublicData {
  activityId = 0;
  type: number = HeroShop.EXCHANGES;
}
