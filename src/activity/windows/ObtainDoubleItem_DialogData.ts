import { ComPublicData } from '../../core/ComPublicData';

/** What has just been earned, and the second line that is for sale. */
export class ObtainDoubleItem_DialogData extends ComPublicData {
  item: readonly string[] = [];
  Showitem: readonly string[] = [];
  type = 0;
}
