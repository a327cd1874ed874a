import { ComPublicData } from '../../../core/ComPublicData';
import type { PictureKind } from '../../pictures/pictureCards';

/** The card that is looked at. */
export class PictureSinglePropData extends ComPublicData {
  type: PictureKind = 1;
  /** Template id of the hero or troop type. */
  id = 0;
}
