import { ComPublicData } from '../../core/ComPublicData';

export class HMapkingwartipData extends ComPublicData {
  /**
   * Whether a tap outside the window closes it only after a delay. Used on the first visit, so that the player reads
   * the rules.
   */
  isDelaClos = false;
}
