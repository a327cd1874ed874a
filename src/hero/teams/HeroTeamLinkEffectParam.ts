import { ComPublicData } from '../../core/ComPublicData';
import type { Link } from './linkGroups';

/** Links of the team, or those that it has just gained. */
export class HeroTeamLinkEffectParam extends ComPublicData {
  aryHero: readonly Link[] = [];
}
