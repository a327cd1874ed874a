import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { BARRED, EXCLUDED, type HeroTeam_Hero } from './HeroTeam_Hero';
import { otherTeam } from './otherTeams';
import { isUseState } from './teamChoice';
import { battleOf, type TeamDraft } from './teamDraft';
import { KEEP_OWN_TEAMS } from './teamSaving';

const WOUNDED_TEXT = 106019;
const IN_USE_TEXT = 106170;

/**
 * How the team window shows a hero whose troop group is busy elsewhere: UI page of his cell and id of its text, by the
 * group's state.
 */
const BUSY: Partial<Record<HeroState, { page: number; text: TextId }>> = {
  [HeroState.RMAP]: { page: 5, text: 109002 },
  [HeroState.DYNASTY]: { page: 11, text: 109013 },
  [HeroState.CAMP]: { page: 6, text: 109004 },
};

const FREE_PAGE = 0;
const WITH_HIT_POINTS = 1;
export const FALLEN_PAGE = 2;
const FIGHTING = 4;
const BARRED_PAGE = 7;
const EXCLUDED_PAGE = 9;
const OTHER_TEAM = 10;
const ON_LEGION_MISSION = 12;

interface CellState {
  page: number;
  text?: string;
  touchable?: boolean;
}

/** How the list shows a hero: the page of his cell, the text over him, and whether he can be tapped. */
export function stateOf(team: TeamDraft, candidate: HeroTeam_Hero): CellState {
  const battle = battleOf(team);
  const { heroData: hero, nForbiddenType, nHeroHpPer } = candidate;
  const other = otherTeam(team, hero);
  if (battle === BattleType.COMBAT_TYPE_OFFICER && ManageBasis.CityData.CityOfficer_ISDEAD(hero.id))
    return { page: FALLEN_PAGE, text: other?.name };
  if (other) return { page: battle === BattleType.COMBAT_TYPE_ZSXY_ZS ? EXCLUDED_PAGE : OTHER_TEAM, text: other.name };
  if (battle === BattleType.COMBAT_TYPE_OFFICER || KEEP_OWN_TEAMS.includes(battle)) return { page: FREE_PAGE };
  const byStates = isUseState(team);
  const group = byStates ? ManageBasis.PlayerGroupsData?.getGroups(hero.id) : null;
  const state = group?.nState ?? HeroState.NORMAL;
  if (state !== HeroState.NORMAL && state !== HeroState.CITY_WAR) {
    const { page, text } = BUSY[state] ?? { page: FIGHTING, text: IN_USE_TEXT };
    return { page, text: TemplateReader.getLanguageById(text), touchable: false };
  }
  const city = cityName(group?.getCityID() ?? 0);
  const elsewhere = state === HeroState.CITY_WAR && group?.getCityID() !== team.m_param.nCityID;
  if (elsewhere) return { page: FIGHTING, text: city, touchable: false };
  if (nForbiddenType === BARRED) return { page: BARRED_PAGE, touchable: false };
  if (nForbiddenType === EXCLUDED) {
    const page = battle === BattleType.COMBAT_TYPE_LEGION_TASK ? ON_LEGION_MISSION : EXCLUDED_PAGE;
    return { page, text: TemplateReader.getLanguageById(IN_USE_TEXT), touchable: false };
  }
  if (state === HeroState.CITY_WAR && group?.nStateSecond !== HeroCityWarState.NORMAL) {
    return candidate.isTeamDead()
      ? { page: FALLEN_PAGE, text: city }
      : { page: FIGHTING, text: city, touchable: false };
  }
  if (nHeroHpPer === 0 && !byStates)
    return { page: FALLEN_PAGE, text: TemplateReader.getLanguageById(WOUNDED_TEXT), touchable: false };
  return { page: nHeroHpPer >= 0 ? WITH_HIT_POINTS : FREE_PAGE };
}

/** Whether the hero's troop group was defeated in the war for the city `nCityID`, for which the team is set up. */
export function hasFallen({ m_param }: TeamDraft, { heroData }: HeroTeam_Hero): boolean {
  const group = ManageBasis.PlayerGroupsData?.getGroups(heroData.id);
  return (
    group?.nState === HeroState.CITY_WAR &&
    group.getCityID() === m_param.nCityID &&
    group.nStateSecond === HeroCityWarState.DEAD
  );
}
