import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { PlayerGroupsItemData } from '../../citywar/PlayerGroupsItemData';
import { BattleType } from '../../core/BattleType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { BARRED, EXCLUDED, type HeroTeam_Hero, FREE } from './HeroTeam_Hero';
import { COMMON_TEAMS, EXPEDITION_TEAMS, otherIndex, otherTeam, type Teams, TOWER_TEAMS } from './otherTeams';
import { isUseState } from './availability';
import { battleOf, type TeamDraft } from './teamDraft';

// Sorts the heroes in the list of the team window. Those who can join the team come first. The others belong to another
// team, or to a troop group that is away; in battles of troop groups, they are sorted by what their groups do.
//
// Only `onSortHero` sorts the list. Despite their names, the other functions `sort…` compare two heroes, each by the rules
// of some battle types (`compareForBattle`).

/** Attributes by which the player can sort the heroes for troop groups. The key is `HeroTeam.FilterIdx`. */
const SORTED_ATTRIBUTES: Record<number, string | undefined> = {
  1: GameDataConfig.PROPENTY_S_TYPE_PSPD,
  2: GameDataConfig.PROPENTY_S_TYPE_PCOUNT,
};
const byStrength = (a: HeroTeam_Hero, b: HeroTeam_Hero) =>
  b.heroData.strength - a.heroData.strength || a.heroData.id - b.heroData.id;

/** Sorts the heroes in the list of the team window, by the rules of the battle type. */
export function onSortHero(team: TeamDraft, list: HeroTeam_Hero[]): void {
  list.sort((a, b) => compareForBattle(team, a, b));
}

/** Compares two heroes by the rules of the battle type: most types list heroes of other teams last. */
function compareForBattle(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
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
      // Where heroes can be busy elsewhere, `sortHeroEx` also compares what their troop groups do.
      return isUseState(team) ? sortHeroEx(team, a, b) : sortHero(a, b);
  }
}

/** The order for most battles: heroes who can join the team come first. Then the strongest. */
export function sortHero(a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return availabilityRank(a) - availabilityRank(b) || byStrength(a, b);
}

// For battles in which the player sets up several teams: heroes who are in another one come last.

export function sortHeroCommonBattleTeam(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return byTeam(team, COMMON_TEAMS, a, b);
}

export function sortHeroZSXYZSTeam(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return byTeam(team, EXPEDITION_TEAMS, a, b);
}

export function sortHeroTowerTeam(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  return byTeam(team, TOWER_TEAMS, a, b);
}

/** Sorts heroes who are in no other team first, then by the number of their other team. */
function byTeam(team: TeamDraft, teams: Teams, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  const [indexA = -1, indexB = -1] = [a, b].map(({ heroData }) => otherIndex(team, teams, heroData));
  return indexA - indexB || byStrength(a, b);
}

/**
 * For troop groups: heroes without a group come first, then the members of each other group. Both are sorted by the
 * attribute that the player has chosen, then by strength.
 */
export function sortHeroGroup(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  const groupA = otherTeam(team, a.heroData);
  const groupB = otherTeam(team, b.heroData);
  if (groupA && groupB && groupA.index !== groupB.index) return groupA.index - groupB.index;
  if (!groupA !== !groupB) return Number(!!groupA) - Number(!!groupB);
  const attribute = SORTED_ATTRIBUTES[team.filter];
  const valueOf = ({ heroData }: HeroTeam_Hero) => (attribute ? (heroData.attributes[attribute] ?? 0) : 0);
  return valueOf(b) - valueOf(a) || byStrength(a, b);
}

/**
 * For battles of troop groups: heroes who can join the team come first. The others are sorted by what their groups do,
 * and where.
 */
export function sortHeroEx(team: TeamDraft, a: HeroTeam_Hero, b: HeroTeam_Hero): number {
  if (a.nForbiddenType !== b.nForbiddenType) return availabilityRank(a) - availabilityRank(b);
  const groupA = groupOf(a);
  const groupB = groupOf(b);
  const haveGroups = groupA && groupB;
  if (!haveGroups) return byStrength(a, b);
  return compareTasks({ hero: a, group: groupA }, { hero: b, group: groupB });
}

/** A hero with the troop group to which he belongs. */
interface Member {
  hero: HeroTeam_Hero;
  group: PlayerGroupsItemData;
}

/**
 * Sorts two heroes by what their groups do: idle groups come first, then those in city wars, then all others in the
 * order of `HeroState`. Groups in city wars are sorted by their city.
 */
function compareTasks(a: Member, b: Member): number {
  const haveSameTask = a.group.nState === b.group.nState;
  // An idle group and one that waits for its battle in this city can both fight here, so only their strength counts.
  if (!haveSameTask && canFightHere(a) && canFightHere(b)) return byStrength(a.hero, b.hero);
  if (!haveSameTask) return a.group.nState - b.group.nState;

  const areInCityWars = a.group.nState === HeroState.CITY_WAR;
  if (!areInCityWars) return byStrength(a.hero, b.hero);
  const areInSameCity = a.group.getCityID() === b.group.getCityID();
  if (areInSameCity) return compareInWar(a, b);
  // The city for which the team is set up comes before all other cities.
  return Number(isInCity(b)) - Number(isInCity(a)) || a.group.getCityID() - b.group.getCityID();
}

/** For heroes whose groups are in the same city war: waiting ones come first, then fighting ones, then defeated ones. */
function compareInWar(a: Member, b: Member): number {
  const order = [HeroCityWarState.NORMAL, HeroCityWarState.COMBAT, HeroCityWarState.DEAD];
  const rankOf = ({ group }: Member) => order.indexOf(group.nStateSecond);
  if (a.group.nStateSecond !== b.group.nStateSecond) return rankOf(a) - rankOf(b);
  // A defeated group can be revived only a few times (`nMaxRebirthValue`).
  const isLost = ({ hero }: Member) => Number(hero.isTeamDead() && hero.nRebirthValue >= hero.nMaxRebirthValue);
  return isLost(a) - isLost(b) || byStrength(a.hero, b.hero);
}

const groupOf = ({ heroData }: HeroTeam_Hero) => ManageBasis.PlayerGroupsData?.getGroups(heroData.id);

/** Whether the group is in the city for which the team is set up. */
const isInCity = ({ group, hero }: Member): boolean => group.getCityID() === hero.nCityID;

/** Whether the group is idle, or waits for its battle in the city for which the team is set up. */
function canFightHere(member: Member): boolean {
  const { group } = member;
  if (group.nState === HeroState.NORMAL) return true;
  const isInWar = group.nState === HeroState.CITY_WAR;
  return isInWar && isInCity(member) && group.nStateSecond === HeroCityWarState.NORMAL;
}

/**
 * Heroes who can join the team (`FREE`) come first, then those who are used elsewhere (`EXCLUDED`), then those whom the
 * rules of the battle forbid (`BARRED`).
 */
function availabilityRank({ nForbiddenType }: HeroTeam_Hero): number {
  return [FREE, EXCLUDED, BARRED].indexOf(nForbiddenType);
}
