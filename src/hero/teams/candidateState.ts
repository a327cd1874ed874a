import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { PlayerGroupsItemData } from '../../citywar/PlayerGroupsItemData';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { BARRED, EXCLUDED, type HeroTeam_Hero } from './HeroTeam_Hero';
import { otherTeam } from './otherTeams';
import { isDefeatedForOffice, isUseState } from './availability';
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

type TroopGroup = PlayerGroupsItemData | null | undefined;

interface CellState {
  page: number;
  text?: string;
  touchable?: boolean;
}

/**
 * How the list shows a hero: the page of his cell, the text over him, and whether he can be tapped. If several reasons
 * keep him from joining the team, the first one below is shown.
 */
export function stateOf(team: TeamDraft, candidate: HeroTeam_Hero): CellState {
  const battle = battleOf(team);
  const { heroData: hero } = candidate;
  const stateOfOtherTeam = otherTeamState(team, hero);
  if (stateOfOtherTeam) return stateOfOtherTeam;
  const isFreeUnlessInOtherTeam = battle === BattleType.COMBAT_TYPE_OFFICER || KEEP_OWN_TEAMS.includes(battle);
  if (isFreeUnlessInOtherTeam) return { page: FREE_PAGE };
  const canHeroesBeBusy = isUseState(team);
  const group = canHeroesBeBusy ? ManageBasis.PlayerGroupsData?.getGroups(hero.id) : null;
  return (
    busyElsewhereState(team, group) ??
    forbiddenState(battle, candidate) ??
    fightingHereState(candidate, group) ??
    healthState(team, candidate)
  );
}

/** State of a hero whom another team for the same battle type uses, or who was defeated in it. Null for all others. */
function otherTeamState(team: TeamDraft, hero: HeroDataClass): CellState | null {
  const usingTeam = otherTeam(team, hero);
  if (isDefeatedForOffice(team, hero.id)) return { page: FALLEN_PAGE, text: usingTeam?.name };
  return usingTeam && { page: pageForOtherTeam(battleOf(team)), text: usingTeam.name };
}

/** Heroes in another team of an expedition have the same page as heroes who are used elsewhere. */
const pageForOtherTeam = (battle: number): number =>
  battle === BattleType.COMBAT_TYPE_ZSXY_ZS ? EXCLUDED_PAGE : OTHER_TEAM;

/** For a hero whose troop group is busy in another place than the city for which the team is set up. */
function busyElsewhereState({ m_param }: TeamDraft, group: TroopGroup): CellState | null {
  if (!group || group.nState === HeroState.NORMAL) return null;
  if (group.nState === HeroState.CITY_WAR) {
    const isHere = group.getCityID() === m_param.nCityID;
    return isHere ? null : { page: FIGHTING, text: cityName(group.getCityID()), touchable: false };
  }
  const { page, text } = BUSY[group.nState] ?? { page: FIGHTING, text: IN_USE_TEXT };
  return { page, text: TemplateReader.getLanguageById(text), touchable: false };
}

/** State of a hero whom the rules of the battle forbid, or who is used elsewhere. Null for all others. */
function forbiddenState(battle: number, { nForbiddenType }: HeroTeam_Hero): CellState | null {
  if (nForbiddenType === BARRED) return { page: BARRED_PAGE, touchable: false };
  if (nForbiddenType !== EXCLUDED) return null;
  const page = battle === BattleType.COMBAT_TYPE_LEGION_TASK ? ON_LEGION_MISSION : EXCLUDED_PAGE;
  return { page, text: TemplateReader.getLanguageById(IN_USE_TEXT), touchable: false };
}

/** State of a hero whose troop group fights, or was defeated, in the city for which the team is set up. */
function fightingHereState(candidate: HeroTeam_Hero, group: TroopGroup): CellState | null {
  if (group?.nState !== HeroState.CITY_WAR || group.nStateSecond === HeroCityWarState.NORMAL) return null;
  const city = cityName(group.getCityID());
  // A tap on a defeated hero revives his group.
  return candidate.isTeamDead() ? { page: FALLEN_PAGE, text: city } : { page: FIGHTING, text: city, touchable: false };
}

function healthState(team: TeamDraft, { nHeroHpPer: health }: HeroTeam_Hero): CellState {
  if (health === 0 && !isUseState(team))
    return { page: FALLEN_PAGE, text: TemplateReader.getLanguageById(WOUNDED_TEXT), touchable: false };
  const isHealthTracked = health >= 0;
  return { page: isHealthTracked ? WITH_HIT_POINTS : FREE_PAGE };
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
