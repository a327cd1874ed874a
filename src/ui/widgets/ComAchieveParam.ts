import { ComPublicData } from '../../core/ComPublicData';

/** Something accomplished: `tab` is the look of the banner, a `ComAchieveState`. */
export class ComAchieveParam extends ComPublicData {
  strTitle = '';
}
