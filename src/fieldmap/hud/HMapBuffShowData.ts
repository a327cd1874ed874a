/*
 * Holds the two keys by which `HMapBuffShow` fetches a team's effects.
 */
import { ComPublicData } from '../../core/ComPublicData';

export class HMapBuffShowData extends ComPublicData {
  funcId = 0;
  heroUidStr = '';
}
