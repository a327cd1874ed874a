import { ComPublicData } from '../../core/ComPublicData';

/** The entry to explain: kind, id and count joined by ":". Skills have further fields. */
export class ItemViewInfoPopupData extends ComPublicData {
  str = '';
  /** For a choice box: the coloured names of its choices. */
  desc = '';
  /** For a choice box: the highest quality among its choices. */
  quality = 0;
  /** Kind of the countdown: 0 none, 1 a city's special product, 2 a buff. */
  type = 0;
  /** Server time in seconds at which the countdown ends. */
  showTime = 0;
}
