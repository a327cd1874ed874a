import { ComPublicData } from '../../core/ComPublicData';
import type { Reply } from '../../proto/Proto';
import type { CityWarData } from './CityWarData';

export class CityWarDialogData extends ComPublicData {
  cityData: CityWarData | null = null;
  /** The side that the opener suggests: 1 attack, 2 defence, -1 none. */
  citybt = -1;
}

export class CityWarInfoData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarArmyListReq'>> = {};
  /** 1 with the strength of both sides. */
  cType = 0;
}

export class CityWarResultData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarBroadWarEndReq'>> = {};
}
