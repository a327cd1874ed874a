import { ComPublicData } from '../core/ComPublicData';

/** Ids of the reputation stages before and after an upgrade. */
export class ReputationUnlockParam extends ComPublicData {
  lastTemID = 0;
  curTemID = 0;
}
