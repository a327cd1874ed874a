import { ComPublicData } from '../core/ComPublicData';

export class PlayerUplevelData extends ComPublicData {
  /** The level before the last level-up. */
  lastPlayerLv = 0;
}
