import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { BanLogic } from '../hero/teams/BanLogic';
import type { LegionMission_PersonItem } from './LegionMission_Person';

export interface Wish {
  text: string;
  isMet: boolean;
}

/** The wishes of a mission, which are the conditions for its perfect reward, and whether these heroes fulfil them. */
export function wishesOf(mission: LegionMission_PersonItem, team: readonly number[] = mission.aryHeroID): Wish[] {
  const wishes = new BanLogic(mission.getDemand());
  const texts = splitList(mission.getDesc(), ';');
  wishes.checkTeam(team, null, true, true);
  return wishes.aryBanData.map(({ banNumber, includeValue, requiresUnits }, i) => {
    const needed = banNumber?.value ?? Number(requiresUnits);
    return {
      text: TemplateReader.formate2(texts[i], [Math.min(includeValue, needed), needed]),
      isMet: includeValue >= needed,
    };
  });
}

/** Whether the mission earns its perfect reward: its heroes fulfil all wishes, or none have been sent yet. */
export const earnsPerfect = (mission: LegionMission_PersonItem): boolean =>
  !mission.aryHeroID.length || wishesOf(mission).every(({ isMet }) => isMet);
