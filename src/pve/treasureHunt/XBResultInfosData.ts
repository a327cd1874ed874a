import { ComPublicData } from '../../core/ComPublicData';
import { ENDED_SHORT } from './huntRules';

/** Data for the result of a run. `tab` is the id of the explored ruins, or `ENDED_SHORT`. */
export class XBResultInfosData extends ComPublicData {
  override tab = ENDED_SHORT;
  /** Number of enemies defeated and of chests opened. */
  curinfos: number[] = [];
}
