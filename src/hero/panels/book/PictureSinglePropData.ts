import { ComPublicData } from '../../../core/ComPublicData';
import type { PictureKind } from '../../pictures/pictureCards';

/** Names the picture card that is shown. */
export class PictureSinglePropData extends ComPublicData {
  type: PictureKind = 1;
  /** Template id of the hero or troop type. */
  id = 0;
}
