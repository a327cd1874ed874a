/*
 * Carries the game features that `ComFunOpenWindow` lists.
 */
import { ComPublicData } from '../core/ComPublicData';
import type { FunctionRow } from '../core/functionTargets';

export class ComFunOpenParam extends ComPublicData {
  /**
   * Order matters: the window lists nothing beyond the one after the first locked feature.
   */
  aryFun: FunctionRow[] = [];
}
