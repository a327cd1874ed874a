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
