import { ComPublicData } from '../core/ComPublicData';

/** Table row and experience of the military rank, before and after a payment. */
export class MilitaryUpgradeParam extends ComPublicData {
  lastTemID = 0;
  lastExp = 0;
  curTemID = 0;
  curExp = 0;
}
