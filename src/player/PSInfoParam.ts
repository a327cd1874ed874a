import { ComPublicData } from '../core/ComPublicData';

/** The bonus whose sources the window shows: its key, and the key for a single resource or "". */
export class PSInfoParam extends ComPublicData {
  type = '';
  object = '';
  strTitle = '';
}
