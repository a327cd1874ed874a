import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';
import type { LegionBaseInfo } from '../../legion/LegionBaseInfo';
import { AutoState } from '../AutoState';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/** What an automatic dispatch is set up for. */
export class ForceAutoCityWarData extends ComPublicData {
  groupsArr: PlayerGroupsItemData[] = [];
  /** With a single city: those who go there. */
  groupsArr2: PlayerGroupsItemData[] = [];
  /** The only city, or 0. */
  optionalCityId = 0;
}

export class ForceAutoSendData extends ComPublicData {
  /** Chosen so far. */
  groupsArr: PlayerGroupsItemData[] = [];
  autoType = AutoState.CITY;
  /** Those whose orders are being changed. */
  delGroupUids: number[] = [];
  /** Gets the choice, a map of groups by uid. */
  determineHandler: Callback | null = null;
}

export class ForceAutoLogData extends ComPublicData {
  type = AutoState.CITY;
}

export class ForceAutoChooseLegionData extends ComPublicData {
  legionArr: LegionBaseInfo[] = [];
  /** Gets the choice, a map of legions by uid. */
  determineHandler: Callback | null = null;
}
