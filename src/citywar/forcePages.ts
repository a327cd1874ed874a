import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import type { Page } from '../ui/framework/Page';
import { Force_AutoCity } from './auto/Force_AutoCity';
import { Force_AutoRMap } from './auto/Force_AutoRMap';
import { AutoState } from './AutoState';
import { Force_Groups } from './Force_Groups';
import { PlayerGroupsData } from './PlayerGroupsData';

const { TROOPS_GROUPS, TROOPS_AUTO_CW, TROOPS_AUTO_QH, LEGION_MISSION_PERSON } = FunctionManageIdx;
const { inst } = PlayerGroupsData;

interface ForceTab {
  /** Game feature that must be unlocked. */
  type: FunctionManageIdx;
  text: TextId;
  /** Number that is shown beside the name of the tab. */
  count(): number | string;
  redDot(): boolean;
}

/** Tabs of the troop window. Callers pass the position in this list, from 1, as `tab`. */
export const forceTabs: readonly ForceTab[] = [
  { type: TROOPS_GROUPS, text: 109071, count: () => inst.getGroupsArray().length, redDot: () => false },
  {
    type: TROOPS_AUTO_CW,
    text: 105786,
    count: () => inst.getAutoGroupsArr(AutoState.CITY).length,
    redDot: () => inst.AutoCWIdle || inst.AutoCWRewardRedP,
  },
  {
    type: TROOPS_AUTO_QH,
    text: 109049,
    count: () => inst.getRMapGroupsArray().length,
    redDot: () => inst.AutoQHIdle || inst.AutoQHRewardRedP,
  },
  {
    type: LEGION_MISSION_PERSON,
    text: 601604,
    count: () => {
      if (!LegionData.isHaveLegion()) return 0;
      const missionsPerDay = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
      const missionsLeft = missionsPerDay - LegionData.inst.m_pLegionMission_Person.completeValue;
      return `${missionsLeft}/${missionsPerDay}`;
    },
    redDot: () => LegionData.isShowRedDot_MissionPerson(),
  },
];

/**
 * Functions that create the pages of the troop window, by game feature. A tab is shown only if its feature is unlocked
 * and has an entry here. Other modules add their own entries.
 */
export const forcePages = new Map<FunctionManageIdx, () => Page>([
  [TROOPS_GROUPS, () => new Force_Groups()],
  [TROOPS_AUTO_CW, () => new Force_AutoCity()],
  [TROOPS_AUTO_QH, () => new Force_AutoRMap()],
]);
