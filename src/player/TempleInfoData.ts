import { ComPublicData } from '../core/ComPublicData';

/** Which page of the lord's screen to open. */
export class TempleInfoData extends ComPublicData {
  idx = 0;
  /** What the page of equipment opens at once. */
  jumpStr = '';

  override reset(): void {
    super.reset();
    this.idx = 0;
    this.jumpStr = '';
  }
}
