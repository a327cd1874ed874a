import { ComPublicData } from '../core/ComPublicData';

/** Parameter of the window that chooses a stage to sweep: the function id of its mode. */
export class ComChooseBatchParam extends ComPublicData {
  fbId = 0;
}
