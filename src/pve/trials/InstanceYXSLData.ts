import { ComPublicData } from '../../core/ComPublicData';

export class InstanceYXSLData extends ComPublicData {
  /** Id of the stage (battle) that the window selects when it opens. */
  levelId: number | string = 0;
}
