import { ComPublicData } from '../core/ComPublicData';

/** Table row and experience before and after a step of the military rank. */
export class MilitaryUpgradeParam extends ComPublicData {
  lastTemID = 0;
  lastExp = 0;
  curTemID = 0;
  curExp = 0;
}
