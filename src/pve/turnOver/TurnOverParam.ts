import { ComPublicData } from '../../core/ComPublicData';

export class TurnOverParam extends ComPublicData {
  /** Type of the battle that was won; 0 without an offer. */
  type = 0;
  /** Five rewards, separated by commas. */
  dropStr = '';
  /** The tutorial demonstrates that all cards are free with the glory privilege. */
  freeGloryPrivilege = false;
}
