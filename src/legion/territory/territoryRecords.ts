import { ComPublicData } from '../../core/ComPublicData';
import type { UiComponent } from '../../engine/ui/UiComponent';

export class LegionCityOperateData extends ComPublicData {
  cityID = 0;
  /** The city on the map, beside which the window stands. */
  comCity: UiComponent | null = null;
}

export class LegionCityDispatchData extends ComPublicData {
  cityID = 0;
}

export class LegionMapHarvestInfoData extends ComPublicData {
  /** 0 the levy, 1 the levels of territory. */
  index = 0;
}
