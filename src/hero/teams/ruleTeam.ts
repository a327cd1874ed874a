import type { HeroDataClass } from '../heroes/HeroDataClass';
import { type BanData, MEETS } from './BanData';
import { potentialOf, type Potentials } from './BanItem';
import type { BanLogic } from './BanLogic';

export interface Candidate {
  heroData: HeroDataClass;
}

/**
 * Chooses a team that keeps the rules of a battle, and returns the ids of its heroes. The rules have groups of
 * conditions: each requires a number of heroes who meet them, such as two heroes of country 1.
 *
 * First, each group lists the heroes who meet it (`aryHeroID`). For one group after the other, these join the team
 * until there are enough: the group is then finished (`isFlag`). Other heroes then fill the team.
 */
export function chooseTeam(
  rules: BanLogic,
  candidates: readonly Candidate[],
  potentials: Potentials,
  owned: boolean,
): number[] {
  const team: number[] = [];
  const gradeOf = (id: number) => potentialOf(id, potentials, owned);
  listAllowedHeroes(rules, candidates, gradeOf);
  // Groups that only forbid heroes come last, because nearly any hero meets them.
  const groups = [...rules.aryBanData].sort((a, b) => Number(b.requiresUnits) - Number(a.requiresUnits));
  const isMet = (group: BanData) => rules.checkBan(team, potentials, owned, group);
  const keepsFinishedGroups = () => groups.filter(({ isFlag: isFinished }) => isFinished).every(isMet);
  for (const group of groups) {
    group.includeValue = 0;
    for (const id of group.aryHeroID) {
      const hasJoined = !team.includes(id) && joinIfAllowed(team, id, keepsFinishedGroups);
      // `includeValue` counts the heroes who meet the group: adds the new hero, or counts the whole team again.
      if (hasJoined) rules.judge(group, id, gradeOf(id));
      else isMet(group);
      group.isFlag = group.includeValue > 0 && group.isNumber();
      if (isComplete(rules, team.length)) return team;
      if (group.isFlag) break;
    }
  }

  const areAllMet = () => rules.aryBanData.every(isMet);
  for (const { heroData: hero } of candidates) {
    if (rules.isNumber(team.length)) break;
    if (!team.includes(hero.id)) joinIfAllowed(team, hero.id, areAllMet);
  }
  return team;
}

/**
 * Lists for each group of conditions the heroes who meet it, in the order in which they should join the team: first
 * those who meet the most groups at once, then the strongest.
 */
function listAllowedHeroes(rules: BanLogic, candidates: readonly Candidate[], gradeOf: (id: number) => number): void {
  const { aryBanData: groups } = rules;
  for (const group of groups) {
    // No hero has been chosen for this group yet.
    group.includeValue = 0;
    group.isFlag = false;
    const heroIds = candidates.map(({ heroData }) => heroData.id);
    group.aryHeroID = heroIds.filter((id) => rules.judge(group, id, gradeOf(id)) === MEETS);
  }
  const groupsMetBy = new Map<number, number>();
  for (const id of groups.flatMap(({ aryHeroID }) => aryHeroID)) groupsMetBy.set(id, (groupsMetBy.get(id) ?? 0) + 1);
  const strengthOf = new Map(candidates.map(({ heroData }) => [heroData.id, heroData.strength]));
  for (const { aryHeroID } of groups)
    aryHeroID.sort((a, b) => groupsMetBy.get(b)! - groupsMetBy.get(a)! || strengthOf.get(b)! - strengthOf.get(a)!);
}

/**
 * Whether a team with `size` heroes is complete: its size is allowed, and it either cannot grow or meets all groups
 * that require heroes.
 */
function isComplete(rules: BanLogic, size: number): boolean {
  if (!rules.banNumber || !rules.isNumber(size)) return false;
  const canGrow = rules.isNumber(size + 1);
  return !canGrow || rules.aryBanData.every((group) => group.isFlag || !group.requiresUnits);
}

/** Adds a hero to the team if the team is still allowed with him. Returns whether he has joined. */
function joinIfAllowed(team: number[], id: number, isAllowed: () => boolean): boolean {
  team.push(id);
  if (isAllowed()) return true;
  team.pop();
  return false;
}
