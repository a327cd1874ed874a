import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

export class HeroTeamLineUpParam extends ComPublicData {
  /** 0 for the team window, 1 for the wishes of the tavern. */
  type = 0;
  /** For wishes: receives the heroes of the chosen line-up, in one list for grade 4 and one for grade 5. */
  handler: Callback | null = null;
}
