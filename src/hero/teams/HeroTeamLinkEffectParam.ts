import { ComPublicData } from '../../core/ComPublicData';
import type { Link } from './linkGroups';

/** The links (skills that trigger skills of other heroes) to show: all links of the team, or only the new ones. */
export class HeroTeamLinkEffectParam extends ComPublicData {
  aryHero: readonly Link[] = [];
}
