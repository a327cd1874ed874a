import { ComPublicData } from '../core/ComPublicData';

/** Which bonus is asked for: its key, and the key for one resource alone or "". */
export class PSInfoParam extends ComPublicData {
  type = '';
  object = '';
  strTitle = '';
}
