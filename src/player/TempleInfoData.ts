import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';

/** Parameters of the window `Bag`. `idx` is the index of the page to open. */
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
