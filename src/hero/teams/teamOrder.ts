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

/** Free heroes come first, then the strongest. */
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
  const one = otherTeam(team, a.heroData);
  const two = otherTeam(team, b.heroData);
  if (one && two && one.index !== two.index) return one.index - two.index;
  if (!one !== !two) return Number(!!one) - Number(!!two);
  const key = { [SPEED]: GameDataConfig.PROPENTY_S_TYPE_PSPD, [TROOPS]: GameDataConfig.PROPENTY_S_TYPE_PCOUNT }[
    team.filter
  ];
  const by = key ? (b.heroData.attributes[key] ?? 0) - (a.heroData.attributes[key] ?? 0) : 0;
  return by || strongest(a, b);
}

export function sortHeroEx(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  if (a.nForbiddenType !== b.nForbiddenType) return rankOf(a) - rankOf(b);
  const groups = ManageBasis.PlayerGroupsData;
  const one = groups?.getGroups(a.heroData.id);
  const two = groups?.getGroups(b.heroData.id);
  if (!one || !two) return strongest(a, b);
  const here = (group: typeof one, candidate: HeroTeam_Hero) => group.getCityID() === candidate.nCityID;
  const free = (group: typeof one, candidate: HeroTeam_Hero) =>
    group.nState === HeroState.NORMAL ||
    (group.nState === HeroState.CITY_WAR && here(group, candidate) && group.nStateSecond === HeroCityWarState.NORMAL);
  if (one.nState !== two.nState) return free(one, a) && free(two, b) ? strongest(a, b) : one.nState - two.nState;
  if (one.nState !== HeroState.CITY_WAR) return strongest(a, b);
  if (one.getCityID() !== two.getCityID()) {
    return Number(here(two, b)) - Number(here(one, a)) || one.getCityID() - two.getCityID();
  }
  const order = [HeroCityWarState.NORMAL, HeroCityWarState.COMBAT, HeroCityWarState.DEAD];
  if (one.nStateSecond !== two.nStateSecond) return order.indexOf(one.nStateSecond) - order.indexOf(two.nStateSecond);
  const spent = (candidate: HeroTeam_Hero) =>
    Number(candidate.isTeamDead() && candidate.nRebirthValue >= candidate.nMaxRebirthValue);
  return spent(a) - spent(b) || strongest(a, b);
}

/** Heroes who are in no other team come first. */
function byTeam(team: TeamDraft, teams: Teams, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  const [one = -1, two = -1] = [a, b].map(({ heroData }) => otherIndex(team, teams, heroData));
  return one - two || strongest(a, b);
}

function rankOf({ nForbiddenType }: HeroTeam_Hero): number {
  return nForbiddenType === EXCLUDED ? 1 : nForbiddenType === BARRED ? 2 : 0;
}
