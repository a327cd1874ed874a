import { ComPublicData } from '../core/ComPublicData';

export class PlayerInfosData extends ComPublicData {
  uid = 0;
  /** Where the profile was opened: 2 to 4 mean the posts of a legion, 5 means the palace. */
  selectChange = 0;
  selectJobType = 0;
  selectJobTitle = 0;
  selectJobSite = 0;
  selectJobNum = 0;
  /** Whether the profile was opened from a ranking of several servers. */
  fromKF = false;
}
