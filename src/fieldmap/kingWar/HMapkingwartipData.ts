import { ComPublicData } from '../../core/ComPublicData';

export class HMapkingwartipData extends ComPublicData {
  /** A tap outside the window closes it only after a while. */
  isDelaClos = false;
}
