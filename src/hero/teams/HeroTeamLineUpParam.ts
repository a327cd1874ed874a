import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';

export class HeroTeamLineUpParam extends ComPublicData {
  /** 0 for the team window, 1 for the wishes of the tavern. */
  type = 0;
  /** For wishes: takes the heroes of the line-up, those of grade 4 and those of grade 5. */
  handler: Callback | null = null;
}
