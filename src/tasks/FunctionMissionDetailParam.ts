import { ComPublicData } from '../core/ComPublicData';

export class FunctionMissionDetailParam extends ComPublicData {
  /** The function whose missions are shown. */
  funId = 0;
}
