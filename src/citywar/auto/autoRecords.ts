import { ComPublicData } from '../../core/ComPublicData';
import type { Callback } from '../../engine/Callback';
import type { LegionBaseInfo } from '../../legion/LegionBaseInfo';
import { AutoState } from '../AutoState';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';

/** Parameters of the windows that set up an automatic dispatch. */
export class ForceAutoCityWarData extends ComPublicData {
  groupsArr: PlayerGroupsItemData[] = [];
  /** Groups to send, if the window is opened for a single city. */
  groupsArr2: PlayerGroupsItemData[] = [];
  /** The single city that the window is opened for; 0 for all cities. */
  optionalCityId = 0;
}

export class ForceAutoSendData extends ComPublicData {
  /** Groups that the player has already chosen. */
  groupsArr: PlayerGroupsItemData[] = [];
  autoType = AutoState.CITY;
  /** Uids of the groups whose orders are being changed. */
  delGroupUids: number[] = [];
  /** Called with a map of the chosen groups by uid. */
  determineHandler: Callback | null = null;
}

export class ForceAutoLogData extends ComPublicData {
  type = AutoState.CITY;
}

export class ForceAutoChooseLegionData extends ComPublicData {
  legionArr: LegionBaseInfo[] = [];
  /** Called with a map of the chosen legions by uid. */
  determineHandler: Callback | null = null;
}
