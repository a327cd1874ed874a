import { ComPublicData } from '../core/ComPublicData';

/**
 * Parameters of the window that lists the sources of a bonus. `type` is the attribute for all resources, `object` the
 * attribute for a single resource or "".
 */
export class PSInfoParam extends ComPublicData {
  type = '';
  object = '';
  strTitle = '';
}
