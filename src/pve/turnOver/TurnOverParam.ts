import { ComPublicData } from '../../core/ComPublicData';

export class TurnOverParam extends ComPublicData {
  /** Type of the battle that was won. With 0 the window shows the previous cards again. */
  type = 0;
  /** Five rewards, separated by commas. */
  dropStr = '';
  /** The tutorial demonstrates that all cards are free with the glory privilege. */
  freeGloryPrivilege = false;
}
