import { ComPublicData } from '../../core/ComPublicData';

/** Two officer ranks, the second one new. */
export class WMapReputationUpData extends ComPublicData {
  oldLv = 0;
  newLv = 0;
}
