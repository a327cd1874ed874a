/*
 * Hands a gift's sections to `CommonGiftDetail`, which draws a row for each.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { GiftSection } from './CommonGiftDetailLogic';

export class CommonGiftDetailData extends ComPublicData {
  itemTypeArr: GiftSection[] = [];
}
