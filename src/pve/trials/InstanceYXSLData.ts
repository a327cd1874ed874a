import { ComPublicData } from '../../core/ComPublicData';

export class InstanceYXSLData extends ComPublicData {
  /** A stage to show. */
  levelId: number | string = 0;
}
