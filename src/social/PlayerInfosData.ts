import { ComPublicData } from '../core/ComPublicData';

export class PlayerInfosData extends ComPublicData {
  uid = 0;
  /** 2 to 4: opened from the seats of the legion; 5: from the palace. */
  selectChange = 0;
  selectJobType = 0;
  selectJobTitle = 0;
  selectJobSite = 0;
  selectJobNum = 0;
  /** Whether the profile was opened from a ranking of several servers. */
  fromKF = false;
}
