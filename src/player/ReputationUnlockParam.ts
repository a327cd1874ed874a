import { ComPublicData } from '../core/ComPublicData';

/** The stages before and after a step. */
export class ReputationUnlockParam extends ComPublicData {
  lastTemID = 0;
  curTemID = 0;
}
