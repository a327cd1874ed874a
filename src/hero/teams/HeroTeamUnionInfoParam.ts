/*
 * Carries hero ids to the union window, which lists them in array order.
 */
import { ComPublicData } from '../../core/ComPublicData';

export class HeroTeamUnionInfoParam extends ComPublicData {
  aryHeroID: readonly number[] = [];
}
