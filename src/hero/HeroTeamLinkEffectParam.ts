import { ComPublicData } from '../core/ComPublicData';
import type { Link } from './linkGroups';

/** The links that the team has just gained. */
export class HeroTeamLinkEffectParam extends ComPublicData {
  aryHero: Link[] = [];
}
