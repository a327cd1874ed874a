/*
 * Gathers the legion's panel classes in one module and fills the table of pages by tab.
 * `register.ts` loads it through a dynamic import and names each panel by a string, so an export
 * here must have the same name as the `_class` that asks for it. The six page classes are not
 * exported: they are reached through `legionPages`, which is filled as a side effect when this
 * module is first evaluated. Until then the table has no entries from here, so a lookup by tab
 * depends on this module having been loaded.
 */
import { LegionBarracks } from './LegionBarracks';
import { LegionInterior } from './LegionInterior';
import { LegionMember } from './LegionMember';
import { legionPages, LegionTab } from './legionPages';
import { LegionSkill } from './LegionSkill';
import { LegionTask } from './missions/LegionTask';
import { LegionMap } from './territory/LegionMap';

// Each tab is bound to a function and not to a page, so loading this module constructs none of the
// six pages; a page comes into being when its function is called. The calls can be chained because
// `set` returns the table itself.
legionPages
  .set(LegionTab.AFFAIRS, () => new LegionInterior())
  .set(LegionTab.MAP, () => new LegionMap())
  .set(LegionTab.MEMBERS, () => new LegionMember())
  .set(LegionTab.TASKS, () => new LegionTask())
  .set(LegionTab.SKILLS, () => new LegionSkill())
  .set(LegionTab.BARRACKS, () => new LegionBarracks());

export { Legion } from './Legion';
export { LegionBaoKu } from './LegionBaoKu';
export { LegionCreate } from './LegionCreate';
export { LegionInfo } from './LegionInfo';
export { LegionInteriorFlag } from './LegionInteriorFlag';
export { LegionInteriorGift } from './LegionInteriorGift';
export { LegionInteriorHelp } from './LegionInteriorHelp';
export { LegionInteriorNotice } from './LegionInteriorNotice';
export { LegionInteriorRename } from './LegionInteriorRename';
export { LegionJobChangeWnd } from './LegionJobChangeWnd';
export { LegionJobInfo } from './LegionJobInfo';
export { LegionJobUpInfo } from './LegionJobUpInfo';
export { LegionJoinDetails } from './LegionJoinDetails';
export { LegionJoinTip } from './LegionJoinTip';
export { LegionJournal } from './LegionJournal';
export { LegionList } from './LegionList';
export { LegionSkillLevelup } from './LegionSkillLevelup';
export { LegionUpLevel } from './LegionUpLevel';
export { LegionUpLevelInfo } from './LegionUpLevelInfo';
export { LegionCityDispatch } from './territory/LegionCityDispatch';
export { LegionCityOperate } from './territory/LegionCityOperate';
export { LegionGiveup } from './territory/LegionGiveup';
export { LegionMapHarvestInfo } from './territory/LegionMapHarvestInfo';
export { LegionZhengShou } from './territory/LegionZhengShou';
export { LegionMapOtherLegion } from './territory/LegionMapOtherLegion';
export { LegionBoss } from './boss/LegionBoss';
export { LegionBossRank } from './boss/LegionBossRank';
export { LegionBossRankTips } from './boss/LegionBossRankTips';
export { LegionCityWar } from './citywar/LegionCityWar';
export { LegionTF } from './crusade/LegionTF';
export { LegionTFAnswer } from './crusade/LegionTFAnswer';
export { LegionTFCreate } from './crusade/LegionTFCreate';
export { LegionTFSelectCity } from './crusade/LegionTFSelectCity';
export { LegionTFSelectTime } from './crusade/LegionTFSelectTime';
export { LegionMissionSeePerson } from './missions/LegionMissionSeePerson';
export { LegionMission } from './missions/LegionMission';
export { LegionMissionSeeReward } from './missions/LegionMissionSeeReward';
export { LegionTaskRace } from './missions/LegionTaskRace';
