import { ComPublicData } from '../core/ComPublicData';

export class CommonMinisterFilterParam extends ComPublicData {
  /** The post at the court that is filled, 0 for posts of the legion. */
  ministerID = 0;
  /** The post of the legion that is given, and its seat. */
  changeJob = 0;
  changeJobType = 0;
  changeJobSite = 0;
  /** Who holds it, 0 for nobody. */
  changeUid = 0;
}
