import { ComPublicData } from '../../../core/ComPublicData';
import type { Card, Side } from './cards';

/** The place of a hero or a troop type for which a card is chosen. */
export class HeroPhantomPopupParam extends ComPublicData {
  uid = 0;
  type: Side = 'hero';
  posId = 1;
  cardInfo: Card | null = null;
}

/** Opens the making with hero cards (0) or troop cards (1). */
export class HeroPhantomMakeParam extends ComPublicData {
  type = 0;
}

/** What the making of a quality can give. */
export class HeroPhantomMake_PreviewParam extends ComPublicData {
  quality = 1;
  type = 0;
}

/** The team whose look is chosen: a troop group, or one of the teams of a battle with several. */
export class PhantomSelectParam extends ComPublicData {
  groupUid = 0;
  teamIdx = 0;
  aryHeroId: number[] = [];
  pHeroUID = 0;
  pArmyUID = 0;
  showHeroID = 0;
  showArmyID = 0;
}

/** A skin; with `state` 1 it also tells who wears it. */
export class PhantomInfoPopupData extends ComPublicData {
  ptId = 0;
  state = 0;
  bingHero = '';
}
