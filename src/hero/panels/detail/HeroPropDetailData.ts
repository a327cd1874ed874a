import { ComPublicData } from '../../../core/ComPublicData';

export class HeroPropDetailData extends ComPublicData {
  /** Values of the attributes to list, by the attribute's key. */
  prop: Record<string, number> | null = null;
  /** Values that are added to the values of `prop` with the same key. */
  second: Record<string, number> | null = null;
}
