import { ComPublicData } from '../core/ComPublicData';

/** `tab` names the group to open. */
export class TotalRankShowData extends ComPublicData {
  /** The ranking inside it, from 1. */
  idx = 0;
}
