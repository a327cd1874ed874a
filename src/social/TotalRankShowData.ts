import { ComPublicData } from '../core/ComPublicData';

/** Parameters of the ranking window. `tab` is the position of the group to open, from 1. */
export class TotalRankShowData extends ComPublicData {
  /** Number of the ranking in its group, from 1. */
  idx = 0;
}
