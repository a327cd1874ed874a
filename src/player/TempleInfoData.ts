import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';

/** Opens the window `Bag` with one of its pages. */
export class TempleInfoData extends ComPublicData {
  idx = 0;
  /** The window that the equipment page opens at once. */
  jumpStr = '';
  /** Runs once when the page is shown. */
  callbackHandle: Callback | null = null;

  override reset(): void {
    super.reset();
    this.idx = 0;
    this.jumpStr = '';
    this.callbackHandle = null;
  }
}
