import { ComPublicData } from '../core/ComPublicData';

export class CommonMinisterFilterParam extends ComPublicData {
  /** Id of the post at court that is to be filled; 0 for legion posts. */
  ministerID = 0;
  /**
   * The legion post that is to be filled; `changeJobType` and `changeJobSite` identify its seat (one of the post's
   * places).
   */
  changeJob = 0;
  changeJobType = 0;
  changeJobSite = 0;
  /** Uid of the current holder; 0 when the post is vacant. */
  changeUid = 0;
}
