import { ComPublicData } from '../../core/ComPublicData';
import type { UiComponent } from '../../engine/ui/UiComponent';

export class LegionCityOperateData extends ComPublicData {
  cityID = 0;
  /** The city's element on the map, beside which the window opens. */
  comCity: UiComponent | null = null;
}

export class LegionCityDispatchData extends ComPublicData {
  cityID = 0;
}

export class LegionMapHarvestInfoData extends ComPublicData {
  /** Tab to open: 0 the levy, 1 the territory levels. */
  index = 0;
}
