import { ComPublicData } from '../../core/ComPublicData';
import type { FunctionManageIdx } from '../../core/FunctionManageIdx';

export class CommonChallengeTaskData extends ComPublicData {
  /** The mode whose tasks are shown. */
  funid: FunctionManageIdx | 0 = 0;
}
