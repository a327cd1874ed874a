import { ComPublicData } from '../../core/ComPublicData';
import type { FunctionManageIdx } from '../../core/FunctionManageIdx';

export class CommonChallengeTaskData extends ComPublicData {
  /** Function id of the mode whose tasks are shown. */
  funid: FunctionManageIdx | 0 = 0;
}
