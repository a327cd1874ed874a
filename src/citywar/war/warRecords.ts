import { ComPublicData } from '../../core/ComPublicData';
import type { Reply } from '../../proto/Proto';
import type { CityWarData } from './CityWarData';

export class CityWarDialogData extends ComPublicData {
  cityData: CityWarData | null = null;
  /** Side that was suggested to the player when he entered the war: 1 attack, 2 defence, -1 none. */
  citybt = -1;
}

/** What the window with the armies of a city shows. The values are pages of its controller `c_type`. */
export enum ArmyListKind {
  GROUPS,
  /** Also compares the strengths of both sides. */
  WITH_STRENGTHS,
}

export class CityWarInfoData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarArmyListReq'>> = {};
  cType = ArmyListKind.GROUPS;
  /** Whether the player is for the defenders: then they are blue, and the attackers red. */
  isForDefence = false;
}

export type EndedWar = Pick<
  CityWarData,
  'cityId' | 'cid' | 'cityName' | 'cityBuff' | 'warType' | 'myType' | 'atkName' | 'guideState'
>;

export class CityWarResultData extends ComPublicData {
  data: Partial<Reply<'ProtoCityWar_CityWarBroadWarEndReq'>> = {};
  /** The ended war. `CityWarLogic.cityWarData` may already contain another war that the player has opened. */
  war: EndedWar | null = null;
  /** Level of the city during the war. When the window opens, the level in `CityData` may already have changed. */
  cityLevel = 0;
}

export class CityWarGroupsData extends ComPublicData {
  data: { groupInfo1: string; groupInfo2?: string } = { groupInfo1: '' };
}

export class CityWarSkillInfoData extends ComPublicData {
  /** "skill:level" for a skill of the legion, or the id of one of the player's own skills. */
  override param = '';
}
