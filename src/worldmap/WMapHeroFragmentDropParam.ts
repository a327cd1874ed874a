import { ComPublicData } from '../core/ComPublicData';

export class WMapHeroFragmentDropParam extends ComPublicData {
  heroID = 0;
}
