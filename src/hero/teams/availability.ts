import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { FREE, type HeroTeam_Hero } from './HeroTeam_Hero';
import { otherTeam } from './otherTeams';
import { battleOf, type TeamDraft } from './teamDraft';

// Which heroes can join the team that the player sets up. A hero can be busy in another team or in his troop group,
// which may be away, or he was defeated.

/** Battle types for which heroes can be unavailable because they are busy elsewhere. */
const BATTLES_WITH_BUSY_HEROES: readonly number[] = [
  BattleType.COMBAT_TYPE_GCZ,
  BattleType.COMBAT_TYPE_SCZ,
  BattleType.COMBAT_TYPE_LS,
  BattleType.COMBAT_TYPE_GROUPS,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_ZSXY_ZS,
  BattleType.COMBAT_TYPE_OFFICER,
  BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
];

/** Whether heroes can be unavailable for this team because they are busy elsewhere. */
export function isUseState(team: TeamDraft): boolean {
  return BATTLES_WITH_BUSY_HEROES.includes(battleOf(team));
}

/**
 * Whether a hero can join the team. Where heroes can be busy elsewhere, a hero without health also can, unless his
 * troop group is ready to fight.
 */
export function isUsable(team: TeamDraft, candidate: HeroTeam_Hero): boolean {
  const { heroData: hero, nForbiddenType, nHeroHpPer: health } = candidate;
  if (nForbiddenType > FREE || otherTeam(team, hero)) return false;
  const hasHealth = health !== 0;
  return hasHealth || (isUseState(team) && !isGroupReady(team, hero.id));
}

/** Whether the hero's troop group is idle, or waits for its battle in the city for which the team is set up. */
function isGroupReady({ m_param }: TeamDraft, heroId: number): boolean {
  const group = ManageBasis.PlayerGroupsData?.getGroups(heroId);
  if (!group) return false;
  const isIdle = group.nState === HeroState.NORMAL;
  const isInThisWar = group.nState === HeroState.CITY_WAR && group.getCityID() === m_param.nCityID;
  return isIdle || (isInThisWar && group.nStateSecond === HeroCityWarState.NORMAL);
}

/** Whether the hero was defeated in the fights for city offices, if the team is for such a fight. */
export function isDefeatedForOffice(team: TeamDraft, heroId: number): boolean {
  return battleOf(team) === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficer_ISDEAD(heroId);
}
