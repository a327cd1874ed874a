import { ComPublicData } from '../core/ComPublicData';

export class ComExternalWebData extends ComPublicData {
  url = '';
  nLanguageID = 0;
  strTitle = '';
  strURL = '';
}
