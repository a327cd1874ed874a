import { ComPublicData } from '../../../core/ComPublicData';

export class HeroPropDetailData extends ComPublicData {
  /** Values by attribute. */
  prop: Record<string, number> | null = null;
  /** Further values, which are added to those of `prop`. */
  second: Record<string, number> | null = null;
}
