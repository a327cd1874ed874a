import { ComPublicData } from '../../core/ComPublicData';

/** The old and the new officer rank. */
export class WMapReputationUpData extends ComPublicData {
  oldLv = 0;
  newLv = 0;
}
