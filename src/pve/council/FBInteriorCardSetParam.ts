import { ComPublicData } from '../../core/ComPublicData';

/** With `tab` 1 the window only stores the choice; otherwise a sweep follows. */
export class FBInteriorCardSetParam extends ComPublicData {
  /** Starts the sweep; `turnsAll` says whether all reward cards are turned over. */
  okHandler: ((turnsAll: boolean) => void) | null = null;
}
