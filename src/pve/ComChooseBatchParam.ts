import { ComPublicData } from '../core/ComPublicData';

/** The mode whose stage is chosen. */
export class ComChooseBatchParam extends ComPublicData {
  fbId = 0;
}
