import { ComPublicData } from '../../../core/ComPublicData';
import { PictureKind } from '../../pictures/pictureRules';

/** Names the picture card that is shown. */
export class PictureSinglePropData extends ComPublicData {
  type = PictureKind.HERO;
  /** Template id of the hero or troop type. */
  id = 0;
}
