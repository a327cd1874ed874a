import { ComPublicData } from '../../../core/ComPublicData';

export class HeroPropDetailData extends ComPublicData {
  /** Values by attribute. */
  prop: Record<string, number> | null = null;
  /** Further values, added to the first. */
  second: Record<string, number> | null = null;
}
