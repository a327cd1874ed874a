import { ComPublicData } from '../core/ComPublicData';
import type { WMapHeroFightingUIData } from './WMapHeroFightingUIData';

export class WMapHeroFragmentDropParam extends ComPublicData {
  heroID = 0;
  /** Item that the player is collecting; passed on to the window of the city that he chooses. */
  hunt: Partial<Pick<WMapHeroFightingUIData, 'itemId' | 'itemNum' | 'training'>> = {};
}
