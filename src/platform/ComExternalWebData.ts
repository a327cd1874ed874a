/*
 * Carries page address and title to `ComExternalWeb`, whose `onDisplay` returns false while `url`
 * is empty.
 */
import { ComPublicData } from '../core/ComPublicData';
import type { TextId } from '../core/texts';

export class ComExternalWebData extends ComPublicData {
  url = '';
  nLanguageID: TextId = 0;
  strTitle = '';
  strURL = '';
}
