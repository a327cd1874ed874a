import { ComPublicData } from '../../core/ComPublicData';

export class ZSXYSelectBossData extends ComPublicData {
  /** Id of the stage (battle) whose three bosses the window shows. */
  tempId = 0;
}
