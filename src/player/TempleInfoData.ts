import { ComPublicData } from '../core/ComPublicData';
import type { Callback } from '../engine/Callback';

/** Which page of the lord's screen to open. */
export class TempleInfoData extends ComPublicData {
  idx = 0;
  /** What the page of equipment opens at once. */
  jumpStr = '';
  /** Run once when the page has been shown. */
  callbackHandle: Callback | null = null;

  override reset(): void {
    super.reset();
    this.idx = 0;
    this.jumpStr = '';
    this.callbackHandle = null;
  }
}
