import { ComPublicData } from '../core/ComPublicData';

/**
 * Parameter of the window that chooses a battle to sweep (to win again without a fight): the function id of the game
 * mode.
 */
export class ComChooseBatchParam extends ComPublicData {
  fbId = 0;
}
