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

export type EndedWar = Pick<
  CityWarData,
  'cityId' | 'cityName' | 'cityBuff' | 'warType' | 'myType' | 'atkName' | 'guideState'
>;

export class CityWarResultData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarBroadWarEndReq'>> = {};
  /** As it was at its end: the player may look at another one by now. */
  war: EndedWar | null = null;
  /** Of the city before it was taken: it may have grown when the window is there. */
  cityLevel = 0;
}

export class CityWarGroupsData extends ComPublicData {
  data: { groupInfo1: string; groupInfo2?: string } = { groupInfo1: '' };
}

export class CityWarSkillInfoData extends ComPublicData {
  /** "skill:level" of the legion, or the number of a skill of the player's own. */
  override param = '';
}
