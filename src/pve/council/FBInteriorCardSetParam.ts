import { ComPublicData } from '../../core/ComPublicData';

/** Which cards are turned; with `tab` 1 only to keep the choice. */
export class FBInteriorCardSetParam extends ComPublicData {
  /** Hears before a sweep whether all cards are turned. */
  okHandler: ((all: boolean) => void) | null = null;
}
