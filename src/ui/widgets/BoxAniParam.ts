import type { Callback } from '../../engine/Callback';
import { ComPublicData } from '../../core/ComPublicData';

/** A chest that opens before its rewards are shown. */
export class BoxAniParam extends ComPublicData {
  /** Reward entries joined by ",". */
  item = '';
  num: number | string = '';
  style = 0;
  handler: Callback | null = null;
  /** Whether the scene change for which the chest waited is over. */
  isSJump = false;
}
