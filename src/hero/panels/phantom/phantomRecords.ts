import { ComPublicData } from '../../../core/ComPublicData';
import type { Card } from './cards';
import type { Side } from './wearers';

/** The hero or troop type (`uid`), and the slot (`posId`) for which the player chooses a phantom card. */
export class HeroPhantomPopupParam extends ComPublicData {
  uid = 0;
  type: Side = 'hero';
  posId = 1;
  cardInfo: Card | null = null;
}

/** Tabs of the windows in which the player makes phantom cards: cards for heroes, or for troop types. */
export enum CardTab {
  HEROES,
  TROOPS,
}

/** Opens the window with the cards for heroes or for troop types. */
export class HeroPhantomMakeParam extends ComPublicData {
  type = CardTab.HEROES;
}

/** Quality and kind of the cards that can be made. */
export class HeroPhantomMake_PreviewParam extends ComPublicData {
  quality = 1;
  type = CardTab.HEROES;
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
