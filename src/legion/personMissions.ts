import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import type { BanData } from '../hero/teams/BanData';
import { BanLogic } from '../hero/teams/BanLogic';
import type { LegionMission_PersonItem } from './LegionMission_Person';
import { CharData } from '../player/CharData';

/** A condition for the perfect reward of a mission, for example two heroes of a certain kind. */
export interface Wish {
  text: string;
  isMet: boolean;
}

/** The wishes of a mission, which are the conditions for its perfect reward, and whether these heroes fulfil them. */
export function wishesOf(mission: LegionMission_PersonItem, team: readonly number[] = mission.aryHeroID): Wish[] {
  // Each wish has a text, such as "A hero of Lv. 12: {s1}/{s2}".
  const texts = splitList(mission.getDesc(), ';');
  return countHeroes(mission, team).map((wish, i) => {
    const { includeValue: heroCount } = wish;
    const neededCount = neededCountOf(wish);
    return {
      text: TemplateReader.formate2(texts[i], [Math.min(heroCount, neededCount), neededCount]),
      isMet: heroCount >= neededCount,
    };
  });
}

/** How many heroes must meet a wish. Without a number, one hero must do so; a wish that only excludes heroes needs none. */
function neededCountOf({ banNumber, requiresUnits }: BanData): number {
  return banNumber?.value ?? (requiresUnits ? 1 : 0);
}

/**
 * The wishes of a mission, such as "herolv:gte:12;sex:include:1". `includeValue` is the number of these heroes who meet a
 * wish.
 */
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

/** Number of missions that the player can begin each day. It grows with his level. */
export const missionsPerDay = (): number =>
  TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
