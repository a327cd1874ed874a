import { ComPublicData } from '../../core/ComPublicData';

export class HMapkingwartipData extends ComPublicData {
  /** A tap beside it does not close it at once. */
  isDelaClos = false;
}
