import { ComPublicData } from '../../core/ComPublicData';
import { ENDED_SHORT } from './huntRules';

/** How a run has ended; `tab` is the stage that is explored now. */
export class XBResultInfosData extends ComPublicData {
  override tab = ENDED_SHORT;
  /** Enemies beaten, chests opened. */
  curinfos: number[] = [];
}
