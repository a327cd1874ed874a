import { ComPublicData } from '../../core/ComPublicData';

/** An achievement for the banner. `tab` is a page of the banner, see `ComAchieveState`. */
export class ComAchieveParam extends ComPublicData {
  strTitle = '';
}
