import type { Callback } from '../../engine/Callback';
import { ComPublicData } from '../../core/ComPublicData';

/** A chest that opens before its rewards show. */
export class BoxAniParam extends ComPublicData {
  /** Reward entries joined by ",". */
  item = '';
  num: number | string = '';
  style = 0;
  handler: Callback | null = null;
  /** The scene change that it waited for is over. */
  isSJump = false;
}
