import { ComPublicData } from '../../../core/ComPublicData';
import type { Card, Side } from './cards';

/** The hero or troop type (`uid`), and the slot (`posId`) for which the player chooses a phantom card. */
export class HeroPhantomPopupParam extends ComPublicData {
  uid = 0;
  type: Side = 'hero';
  posId = 1;
  cardInfo: Card | null = null;
}

/** Opens the window with hero cards (0) or troop cards (1). */
export class HeroPhantomMakeParam extends ComPublicData {
  type = 0;
}

/** Quality and kind (0 hero, 1 troop) of the cards that can be made. */
export class HeroPhantomMake_PreviewParam extends ComPublicData {
  quality = 1;
  type = 0;
}

/** The team whose appearance for other players is chosen: a troop group, or one team of a battle with several teams. */
export class PhantomSelectParam extends ComPublicData {
  groupUid = 0;
  teamIdx = 0;
  aryHeroId: number[] = [];
  pHeroUID = 0;
  pArmyUID = 0;
  showHeroID = 0;
  showArmyID = 0;
}

/** A phantom skin. With `state` 1 the popup also names its wearer (`bingHero`). */
export class PhantomInfoPopupData extends ComPublicData {
  ptId = 0;
  state = 0;
  bingHero = '';
}
