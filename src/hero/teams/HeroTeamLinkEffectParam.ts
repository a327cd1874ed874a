import { ComPublicData } from '../../core/ComPublicData';
import type { Link } from './linkGroups';

/** The links that the window shows: all links of the team, or only the new ones. */
export class HeroTeamLinkEffectParam extends ComPublicData {
  aryHero: readonly Link[] = [];
}
