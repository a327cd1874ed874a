import { ComPublicData } from '../../core/ComPublicData';

/** With `tab` 1 the window only stores the player's choice; otherwise a sweep (rewards without a battle) follows. */
export class FBInteriorCardSetParam extends ComPublicData {
  /** Starts the sweep (rewards without a battle); `turnsAll` says whether all reward cards are turned over. */
  okHandler: ((turnsAll: boolean) => void) | null = null;
}
