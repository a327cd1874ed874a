import { HeroCityWarState } from '../../citywar/HeroCityWarState';
import { HeroState } from '../../citywar/HeroState';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { FREE, type HeroTeam_Hero } from './HeroTeam_Hero';
import { otherTeam } from './otherTeams';
import { getHeroById } from '../heroes/ownHeroes';
import { battleOf, candidatesOf, placedHeroes, placeOf, type TeamDraft } from './teamDraft';
import { GUARD_JOB, guardsToFront, MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { teamSize } from './teamRules';

const CLOSE_FIGHTER = 1;
const LAST_GUIDED_CITY = 14;
const BEGINNERS_BELOW_LEVEL = 20;
const FRONT_FIRST = [0, 1, 2, 3, 4, 5];
const BACK_FIRST = [3, 4, 5, 0, 1, 2];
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

export function isUseState(team: TeamDraft): boolean {
  return BATTLES_WITH_BUSY_HEROES.includes(battleOf(team));
}

export function isUsable(team: TeamDraft, candidate: HeroTeam_Hero): boolean {
  if (candidate.nForbiddenType > FREE || otherTeam(team, candidate.heroData)) return false;
  if (candidate.nHeroHpPer !== 0) return true;
  if (!isUseState(team)) return false;
  const group = ManageBasis.PlayerGroupsData?.getGroups(candidate.heroData.id);
  const fightsHere =
    group?.nState === HeroState.CITY_WAR &&
    group.getCityID() === team.m_param.nCityID &&
    group.nStateSecond === HeroCityWarState.NORMAL;
  return !group || (group.nState !== HeroState.NORMAL && !fightsHere);
}

export function parseHeroNum(
  { m_param }: Pick<TeamDraft, 'm_param'>,
  battleType: number,
): { min: number; max: number } {
  const formation = TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType);
  if (formation) return teamSize(formation.num);
  const exact = m_param.nSpecifiedHeroValue > 0 ? m_param.nSpecifiedHeroValue : MAX_TEAM_HEROES;
  return { min: exact, max: exact };
}

/**
 * Adds a hero to the team and returns whether he found a free position. Heroes who fight at close range take front
 * positions first. With `place` he replaces the hero at that position, and the result is false.
 */
export function addToTeam(team: TeamDraft, heroId: number, place = -1): boolean {
  const candidate = candidatesOf(team).find(({ heroData }) => heroData.id === heroId);
  if (
    !candidate ||
    !isUsable(team, candidate) ||
    placeOf(team, heroId) >= 0 ||
    placedHeroes(team).length >= team.m_nMaxHeroValue
  )
    return false;
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  if (!row) return false;
  const hero = getHeroById(heroId) ?? candidate.heroData;
  if (place >= 0) {
    team.board[place] = hero;
    return false;
  }
  const free = (row.type === CLOSE_FIGHTER ? FRONT_FIRST : BACK_FIRST).find((at) => !team.board[at]);
  if (free === undefined) return false;
  team.board[free] = hero;
  return true;
}

/**
 * Replaces the team by a line-up and returns the heroes who are not available. If none is available, the team does not
 * change.
 */
export function takeLineUp(team: TeamDraft, heroIds: readonly number[]): number[] {
  const available = candidatesOf(team).filter((one) => heroIds.includes(one.heroData.id) && isUsable(team, one));
  if (!available.length) return [...heroIds];
  team.board.fill(null);
  heroIds.forEach((id, place) => addToTeam(team, id, place));
  return heroIds.filter((id) => placeOf(team, id) < 0);
}

export function updateRecommendTeam(team: TeamDraft): void {
  const shown = [...team.board];
  team.board.fill(null);
  placeBestHeroes(team, candidatesOf(team));
  team.m_aryRecommendTeam = placedHeroes(team).map((hero) => hero.id);
  shown.forEach((hero, place) => (team.board[place] = hero));
}

/** In the first cities of the campaign, only the strongest team is accepted. */
export const isStrongestTeamRequired = (team: TeamDraft): boolean =>
  battleOf(team) === BattleType.COMBAT_TYPE_ZX && ManageBasis.classes.WorldMapData.getMaxCityId() <= LAST_GUIDED_CITY;

/** Beginners must fill every position of the team for which they have a hero. */
export const isFullTeamRequired = (team: TeamDraft): boolean =>
  CharData.lv < BEGINNERS_BELOW_LEVEL &&
  [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_YXZ].includes(battleOf(team));

/**
 * Heroes for an automatic team: those of the country chosen in the list. Other heroes are added only where an
 * incomplete team would be refused.
 */
function candidatesForAuto(team: TeamDraft): HeroTeam_Hero[] {
  const candidates = candidatesOf(team);
  const country = team.m_nListCountIdx;
  if (!country || isStrongestTeamRequired(team)) return candidates;
  const ofCountry = candidates.filter(({ heroData }) => heroData.country === country);
  return isFullTeamRequired(team) ? [...new Set([...ofCountry, ...candidates])] : ofCountry;
}

/** Chooses a team automatically. If no hero is available, the team does not change and the result is false. */
export function fillTeam(team: TeamDraft): boolean {
  const candidates = candidatesForAuto(team);
  const before = [...team.board];
  team.board.fill(null);
  const fallen =
    battleOf(team) === BattleType.COMBAT_TYPE_OFFICER
      ? (id: number) => ManageBasis.CityData.CityOfficer_ISDEAD(id)
      : undefined;
  placeBestHeroes(team, candidates, fallen);
  if (team.m_banLogic && battleOf(team) === BattleType.COMBAT_TYPE_LEGION_TASK)
    for (const { heroData } of candidates)
      if (placedHeroes(team).length < team.m_param.nSpecifiedHeroValue) addToTeam(team, heroData.id);
  guardsToFront(team.board, (hero) => hero?.job === GUARD_JOB);
  if (placedHeroes(team).length) return true;
  before.forEach((hero, place) => (team.board[place] = hero));
  return false;
}

/** Fills the empty team with the best heroes that the rules of the battle allow. */
function placeBestHeroes(
  team: TeamDraft,
  candidates: readonly HeroTeam_Hero[],
  skip: (heroId: number) => boolean = () => false,
): void {
  const rules = team.m_banLogic;
  const usable = candidates.filter((candidate) => isUsable(team, candidate) && !skip(candidate.heroData.id));
  if (rules) for (const id of rules.autoTeam(usable, team.m_mapHeroPotential)) addToTeam(team, id);
  for (const {
    heroData: { id },
  } of usable) {
    if (placedHeroes(team).length >= team.m_nMaxHeroValue) break;
    if (rules && !rules.checkTeam([...placedHeroes(team).map((hero) => hero.id), id], team.m_mapHeroPotential))
      continue;
    addToTeam(team, id);
  }
}
