import { ComPublicData } from '../../core/ComPublicData';

export class TurnOverParam extends ComPublicData {
  /** The battle type that offers the cards; 0 without an offer. */
  type = 0;
  /** Five rewards joined by ",". */
  dropStr = '';
  /** The tutorial shows what the glory privilege does to cards. */
  freeGloryPrivilege = false;
}
