import { ComPublicData } from '../core/ComPublicData';
import type { WMapHeroFightingUIData } from './WMapHeroFightingUIData';

export class WMapHeroFragmentDropParam extends ComPublicData {
  heroID = 0;
  /** What the player was looking for: he goes on with it in the other city. */
  hunt: Partial<Pick<WMapHeroFightingUIData, 'itemId' | 'itemNum' | 'training'>> = {};
}
