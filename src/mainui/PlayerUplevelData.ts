import { ComPublicData } from '../core/ComPublicData';

export class PlayerUplevelData extends ComPublicData {
  /** The level before. */
  lastPlayerLv = 0;
}
