import type { Callback } from '../../engine/Callback';
import { ComPublicData } from '../../core/ComPublicData';

/** A chest that opens before its rewards are shown. */
export class BoxAniParam extends ComPublicData {
  /** Reward entries joined by ",". */
  item = '';
  num: number | string = '';
  style = 0;
  handler: Callback | null = null;
  /** True when the chest had to wait for the end of a battle or scene change and can open now. */
  isSJump = false;
}
