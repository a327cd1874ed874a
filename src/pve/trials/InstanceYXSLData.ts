import { ComPublicData } from '../../core/ComPublicData';

export class InstanceYXSLData extends ComPublicData {
  /** Id of a stage to select. */
  levelId: number | string = 0;
}
