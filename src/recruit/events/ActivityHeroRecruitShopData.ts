import { ComPublicData } from '../../core/ComPublicData';

export class ActivityHeroRecruitShopData extends ComPublicData {
  activityId = 0;
  /** 1: exchanges; 2: gifts. */
  type = 1;
}
