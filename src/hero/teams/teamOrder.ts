import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { BARRED, EXCLUDED, type HeroTeam_Hero } from './HeroTeam_Hero';
import { COMMON_TEAMS, EXPEDITION_TEAMS, otherIndex, otherTeam, type Teams, TOWER_TEAMS } from './otherTeams';
import { isUseState } from './teamChoice';
import { battleOf, type TeamDraft } from './teamDraft';

const SPEED = 1;
const TROOPS = 2;
const strongest = (a: HeroTeam_Hero, b: HeroTeam_Hero) =>
  b.heroData.strength - a.heroData.strength || a.heroData.id - b.heroData.id;

export function onSortHero(team: TeamDraft, list: HeroTeam_Hero[]): void {
  list.sort((a, b) => compare(team, a, b));
}

function compare(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  switch (battleOf(team)) {
    case BattleType.COMBAT_TYPE_GROUPS:
      return sortHeroGroup(team, a, b);
    case BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY:
    case BattleType.COMBAT_TYPE_OFFICER:
      return sortHeroCommonBattleTeam(team, a, b);
    case BattleType.COMBAT_TYPE_ZSXY_ZS:
      return sortHeroZSXYZSTeam(team, a, b);
    case BattleType.COMBAT_TYPE_TOWER:
      return sortHeroTowerTeam(team, a, b);
    default:
      return isUseState(team) ? sortHeroEx(team, a, b) : sortHero(a, b);
  }
}

/** Sorts heroes who can join the team before all others, then by strength. */
export function sortHero(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return rankOf(a) - rankOf(b) || strongest(a, b);
}

export function sortHeroCommonBattleTeam(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return byTeam(team, COMMON_TEAMS, a, b);
}

export function sortHeroZSXYZSTeam(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return byTeam(team, EXPEDITION_TEAMS, a, b);
}

export function sortHeroTowerTeam(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return byTeam(team, TOWER_TEAMS, a, b);
}

export function sortHeroGroup(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  const teamA = otherTeam(team, a.heroData);
  const teamB = otherTeam(team, b.heroData);
  if (teamA && teamB && teamA.index !== teamB.index) return teamA.index - teamB.index;
  if (!teamA !== !teamB) return Number(!!teamA) - Number(!!teamB);
  const key = { [SPEED]: GameDataConfig.PROPENTY_S_TYPE_PSPD, [TROOPS]: GameDataConfig.PROPENTY_S_TYPE_PCOUNT }[
    team.filter
  ];
  const difference = key ? (b.heroData.attributes[key] ?? 0) - (a.heroData.attributes[key] ?? 0) : 0;
  return difference || strongest(a, b);
}

export function sortHeroEx(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  if (a.nForbiddenType !== b.nForbiddenType) return rankOf(a) - rankOf(b);
  const groups = ManageBasis.PlayerGroupsData;
  const groupA = groups?.getGroups(a.heroData.id);
  const groupB = groups?.getGroups(b.heroData.id);
  if (!groupA || !groupB) return strongest(a, b);
  const isInCity = (group: typeof groupA, candidate: HeroTeam_Hero) => group.getCityID() === candidate.nCityID;
  const isFree = (group: typeof groupA, candidate: HeroTeam_Hero) =>
    group.nState === HeroState.NORMAL ||
    (group.nState === HeroState.CITY_WAR &&
      isInCity(group, candidate) &&
      group.nStateSecond === HeroCityWarState.NORMAL);
  if (groupA.nState !== groupB.nState)
    return isFree(groupA, a) && isFree(groupB, b) ? strongest(a, b) : groupA.nState - groupB.nState;
  if (groupA.nState !== HeroState.CITY_WAR) return strongest(a, b);
  if (groupA.getCityID() !== groupB.getCityID()) {
    return Number(isInCity(groupB, b)) - Number(isInCity(groupA, a)) || groupA.getCityID() - groupB.getCityID();
  }
  const order = [HeroCityWarState.NORMAL, HeroCityWarState.COMBAT, HeroCityWarState.DEAD];
  if (groupA.nStateSecond !== groupB.nStateSecond)
    return order.indexOf(groupA.nStateSecond) - order.indexOf(groupB.nStateSecond);
  const hasNoRevivals = (candidate: HeroTeam_Hero) =>
    Number(candidate.isTeamDead() && candidate.nRebirthValue >= candidate.nMaxRebirthValue);
  return hasNoRevivals(a) - hasNoRevivals(b) || strongest(a, b);
}

/** Sorts heroes who are in no other team first, then by the number of their other team. */
function byTeam(team: TeamDraft, teams: Teams, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  const [indexA = -1, indexB = -1] = [a, b].map(({ heroData }) => otherIndex(team, teams, heroData));
  return indexA - indexB || strongest(a, b);
}

function rankOf({ nForbiddenType }: HeroTeam_Hero): number {
  return nForbiddenType === EXCLUDED ? 1 : nForbiddenType === BARRED ? 2 : 0;
}
