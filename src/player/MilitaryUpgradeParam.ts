import { ComPublicData } from '../core/ComPublicData';

/** Row and experience before and after a step. */
export class MilitaryUpgradeParam extends ComPublicData {
  lastTemID = 0;
  lastExp = 0;
  curTemID = 0;
  curExp = 0;
}
