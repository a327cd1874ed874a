import { ComPublicData } from '../../core/ComPublicData';
import type { Reply } from '../../proto/Proto';
import type { CityWarData } from './CityWarData';

export class CityWarDialogData extends ComPublicData {
  cityData: CityWarData | null = null;
  /** Side that the opener suggests: 1 attack, 2 defence, -1 none. */
  citybt = -1;
}

export class CityWarInfoData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarArmyListReq'>> = {};
  /** 1 also shows the strength of both sides. */
  cType = 0;
}

export type EndedWar = Pick<
  CityWarData,
  'cityId' | 'cityName' | 'cityBuff' | 'warType' | 'myType' | 'atkName' | 'guideState'
>;

export class CityWarResultData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarBroadWarEndReq'>> = {};
  /** The war at its end: by now the player may have opened another one. */
  war: EndedWar | null = null;
  /** Level of the city during the war: it may have changed when the window opens. */
  cityLevel = 0;
}

export class CityWarGroupsData extends ComPublicData {
  data: { groupInfo1: string; groupInfo2?: string } = { groupInfo1: '' };
}

export class CityWarSkillInfoData extends ComPublicData {
  /** "skill:level" of a legion's skill, or the id of one of the player's own. */
  override param = '';
}
