import { ComPublicData } from '../../core/ComPublicData';

/** What the item tip shows: kind, id and count joined by ":", with the further fields that skills need. */
export class ItemViewInfoPopupData extends ComPublicData {
  str = '';
  /** Of a choice box: the coloured names of its choices. */
  desc = '';
  /** Of a choice box: the highest grade of its choices. */
  quality = 0;
  /** A count-down: 1 of a speciality, 2 of a buff. */
  type = 0;
  /** Its end in server seconds. */
  showTime = 0;
}
