import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { type HeroTeam_Hero } from './HeroTeam_Hero';
import { getHeroById } from '../heroes/ownHeroes';
import { battleOf, candidatesOf, placedHeroes, placeOf, type TeamDraft } from './teamDraft';
import {
  GUARD_JOB,
  guardsToFront,
  MAX_TEAM_HEROES,
  BACK_FIRST,
  CLOSE_FIGHTER,
  FRONT_FIRST,
} from '../../core/teamPlaces';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { teamSize } from './teamRules';
import { isDefeatedForOffice, isUsable } from './availability';

// Changes the team that the player sets up in the team window (`TeamDraft`), and chooses teams automatically.
// `addToTeam` puts a hero on a position that suits him. `fillTeam` replaces the team by the best one that the rules of
// the battle allow. `updateRecommendTeam` only works this team out.

const LAST_GUIDED_CITY = 14;
const BEGINNERS_BELOW_LEVEL = 20;

/** Lowest and highest allowed number of heroes in a team. Legion missions require an exact number. */
export function parseHeroNum(
  { m_param }: Pick<TeamDraft, 'm_param'>,
  battleType: number,
): { min: number; max: number } {
  const formation = TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType);
  if (formation) return teamSize(formation.num);
  const requiredCount = m_param.nSpecifiedHeroValue > 0 ? m_param.nSpecifiedHeroValue : MAX_TEAM_HEROES;
  return { min: requiredCount, max: requiredCount };
}

/**
 * Puts a hero on the free position that suits him best, if he can join the team. Returns whether there was one. With
 * `place`, he replaces the hero on that position instead; callers then ignore the result.
 */
export function addToTeam(team: TeamDraft, heroId: number, place = -1): boolean {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  const hero = heroToAdd(team, heroId);
  if (!row || !hero) return false;
  const isPlaceGiven = place >= 0;
  if (isPlaceGiven) {
    team.board[place] = hero;
    // Only the search for a free position has a result.
    return false;
  }
  const preferredPlaces = row.type === CLOSE_FIGHTER ? FRONT_FIRST : BACK_FIRST;
  const bestFreePlace = preferredPlaces.find((position) => !team.board[position]);
  if (bestFreePlace === undefined) return false;
  team.board[bestFreePlace] = hero;
  return true;
}

/** The hero with this id. Undefined if he is not available or in the team already, or if the team is full. */
function heroToAdd(team: TeamDraft, heroId: number): HeroDataClass | undefined {
  const candidate = candidatesOf(team).find(({ heroData }) => heroData.id === heroId);
  if (!candidate || !isUsable(team, candidate)) return undefined;
  const isInTeam = placeOf(team, heroId) >= 0;
  const isTeamFull = placedHeroes(team).length >= team.m_nMaxHeroValue;
  return isInTeam || isTeamFull ? undefined : (getHeroById(heroId) ?? candidate.heroData);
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

/** Works out the best team that the rules allow. The player's team stays as it is. */
export function updateRecommendTeam(team: TeamDraft): void {
  const playersTeam = [...team.board];
  team.board.fill(null);
  placeBestHeroes(team, candidatesOf(team));
  team.m_aryRecommendTeam = placedHeroes(team).map((hero) => hero.id);
  playersTeam.forEach((hero, place) => (team.board[place] = hero));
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
  const candidates = candidatesOf(team).filter(({ heroData }) => !isDefeatedForOffice(team, heroData.id));
  const country = team.m_nListCountIdx;
  if (!country || isStrongestTeamRequired(team)) return candidates;
  const ofCountry = candidates.filter(({ heroData }) => heroData.country === country);
  return isFullTeamRequired(team) ? [...new Set([...ofCountry, ...candidates])] : ofCountry;
}

/** Chooses a team automatically. If no hero is available, the team does not change and the result is false. */
export function fillTeam(team: TeamDraft): boolean {
  const previousTeam = [...team.board];
  const candidates = candidatesForAuto(team);
  team.board.fill(null);
  placeBestHeroes(team, candidates);
  const isLegionMission = battleOf(team) === BattleType.COMBAT_TYPE_LEGION_TASK;
  if (team.m_banLogic && isLegionMission) {
    // The rules of a legion mission are only wishes: other heroes join until the team has the required number.
    for (const { heroData } of candidates)
      if (placedHeroes(team).length < team.m_param.nSpecifiedHeroValue) addToTeam(team, heroData.id);
  }
  guardsToFront(team.board, (hero) => hero?.job === GUARD_JOB);
  const isAnyPlaced = placedHeroes(team).length > 0;
  if (!isAnyPlaced) previousTeam.forEach((hero, place) => (team.board[place] = hero));
  return isAnyPlaced;
}

/** Fills the empty team with the best heroes that the rules of the battle allow. */
function placeBestHeroes(team: TeamDraft, candidates: readonly HeroTeam_Hero[]): void {
  const rules = team.m_banLogic;
  const usableHeroes = candidates.filter((candidate) => isUsable(team, candidate));
  if (rules) for (const id of rules.autoTeam(usableHeroes, team.m_mapHeroPotential)) addToTeam(team, id);
  // `autoTeam` stops as soon as the rules are kept: add the strongest other heroes who do not break them.
  for (const { heroData: hero } of usableHeroes) {
    const placedIds = placedHeroes(team).map(({ id }) => id);
    if (placedIds.length >= team.m_nMaxHeroValue) break;
    const isAllowed = !rules || rules.checkTeam([...placedIds, hero.id], team.m_mapHeroPotential);
    if (isAllowed) addToTeam(team, hero.id);
  }
}
