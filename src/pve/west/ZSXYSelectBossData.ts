import { ComPublicData } from '../../core/ComPublicData';

export class ZSXYSelectBossData extends ComPublicData {
  /** Id of the stage. */
  tempId = 0;
}
