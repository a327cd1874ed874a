import { ComPublicData } from '../core/ComPublicData';

/** Ids of the reputation stages before and after a step. */
export class ReputationUnlockParam extends ComPublicData {
  lastTemID = 0;
  curTemID = 0;
}
