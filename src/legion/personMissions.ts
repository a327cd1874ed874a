import { BanLogic } from '../hero/BanLogic';
import type { LegionMission_PersonItem } from './LegionMission_Person';

/** The heroes on their way meet all that the mission wishes for; before they set out it promises everything. */
export function earnsPerfect(mission: LegionMission_PersonItem): boolean {
  if (!mission.aryHeroID.length) return true;
  const wishes = new BanLogic(mission.getDemand());
  wishes.checkTeam(mission.aryHeroID, null, true, true);
  return wishes.aryBanData.every(({ banNumber, includeValue }) => !banNumber || includeValue >= banNumber.value);
}
