import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import type { BanData } from '../hero/teams/BanData';
import { BanLogic } from '../hero/teams/BanLogic';
import type { LegionMission_PersonItem } from './LegionMission_Person';

/** A condition for the perfect reward of a mission, for example two heroes of a certain kind. */
export interface Wish {
  text: string;
  isMet: boolean;
}

/** The wishes of a mission, which are the conditions for its perfect reward, and whether these heroes fulfil them. */
export function wishesOf(mission: LegionMission_PersonItem, team: readonly number[] = mission.aryHeroID): Wish[] {
  const texts = splitList(mission.getDesc(), ';');
  return countHeroes(mission, team).map(({ banNumber, includeValue: heroCount, requiresUnits }, i) => {
    // Without a number, one hero must meet the wish. A wish that only excludes heroes needs none.
    const neededCount = banNumber?.value ?? (requiresUnits ? 1 : 0);
    return {
      text: TemplateReader.formate2(texts[i], [Math.min(heroCount, neededCount), neededCount]),
      isMet: heroCount >= neededCount,
    };
  });
}

/** The wishes of a mission. `includeValue` is the number of these heroes who meet a wish. */
function countHeroes(mission: LegionMission_PersonItem, heroIds: readonly number[]): readonly BanData[] {
  const wishes = new BanLogic(mission.getDemand());
  const ownHeroes = true;
  const countOnly = true;
  wishes.checkTeam(heroIds, null, ownHeroes, countOnly);
  return wishes.aryBanData;
}

/** Ids of heroes who together fulfil the wishes of a mission, as far as these heroes can. */
export function heroesForWishes(mission: LegionMission_PersonItem, heroes: readonly HeroDataClass[]): number[] {
  const candidates = heroes.map((heroData) => ({ heroData }));
  const ownHeroes = true;
  return new BanLogic(mission.getDemand()).autoTeam(candidates, null, ownHeroes);
}

/** Whether the mission earns its perfect reward: its heroes fulfil all wishes, or none have been sent yet. */
export const earnsPerfect = (mission: LegionMission_PersonItem): boolean =>
  !mission.aryHeroID.length || wishesOf(mission).every(({ isMet }) => isMet);
