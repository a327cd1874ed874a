import { ComPublicData } from '../../core/ComPublicData';

export enum Countdown {
  NONE,
  /** Counts down until a city no longer offers its special product. */
  PRODUCT,
  /** Counts down until a buff ends. */
  BUFF,
}

/** The entry to explain: kind, id and count joined by ":". Skills have further fields. */
export class ItemViewInfoPopupData extends ComPublicData {
  str = '';
  /** For a choice box: the coloured names of its choices. */
  desc = '';
  /** For a choice box: the highest quality among its choices. */
  quality = 0;
  type = Countdown.NONE;
  /** Server time in seconds at which the countdown ends. */
  showTime = 0;
}
