import { ComPublicData } from '../core/ComPublicData';

/** `tab` is the group to open. */
export class TotalRankShowData extends ComPublicData {
  /** Number of the ranking in its group, from 1. */
  idx = 0;
}
