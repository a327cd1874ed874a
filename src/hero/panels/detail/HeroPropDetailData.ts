import { ComPublicData } from '../../../core/ComPublicData';

export class HeroPropDetailData extends ComPublicData {
  /** Values of the attributes to list, by the attribute's key. */
  prop: Record<string, number> | null = null;
  /** Further values, which are added to those of `prop`. */
  second: Record<string, number> | null = null;
}
