import { ComPublicData } from '../../core/ComPublicData';

/** Value of `tab` with which the window only stores the player's choice. */
export const SAVE_ONLY_TAB = 1;

/** Without `SAVE_ONLY_TAB`, a sweep (rewards without a battle) follows the player's choice. */
export class FBInteriorCardSetParam extends ComPublicData {
  /** Starts the sweep (rewards without a battle); `turnsAll` says whether all reward cards are turned over. */
  okHandler: ((turnsAll: boolean) => void) | null = null;
}
