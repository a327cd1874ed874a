import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import { teamName } from '../../ui/widgets/teamName';
import { HeroData } from '../heroes/HeroData';
import { HeroTeamLogic } from './HeroTeamLogic';
import { officerTeamId } from './teamRules';

interface PhantomChoice {
  pHeroUID: number;
  pArmyUID: number;
  phantomShowHeroID: number;
  phantomShowArmyID: number;
}

const OFFICER_TEAMS = 5;
const INCOMPLETE_TEXT = 912092;
const TOO_FEW_TEXT = 503095;

/** The teams in the window that sets up several teams at once. */
export class CommonBattleTeamData {
  private static _inst: CommonBattleTeamData | null = null;

  static get inst(): CommonBattleTeamData {
    return (CommonBattleTeamData._inst ??= new CommonBattleTeamData());
  }

  tem_MapHero: Record<number, { heros: (number | string)[]; power?: number }> = {};
  phantom: Record<number, PhantomChoice> = {};

  /** Index of the team that contains a hero, undefined if there is none. */
  getGroupIdx(uid: number | string): number | undefined {
    const isHero = (member: number | string) => Number(member) === Number(uid) && Number(uid) > 0;
    const index = Object.keys(this.tem_MapHero).find((team) => this.tem_MapHero[Number(team)]?.heros?.some(isHero));
    return index === undefined ? undefined : Number(index);
  }

  /** Whether the first `teams` teams are complete. With `askPlayer`, a message names the first incomplete team. */
  checkTeamNum(askPlayer = true, teams = 3): boolean {
    for (let team = 0; team < teams; team++) {
      const heroes = (this.tem_MapHero[team]?.heros ?? []).filter((uid) => Number(uid) > 0);
      if (heroes.length >= MAX_TEAM_HEROES) continue;
      if (askPlayer) prompt(INCOMPLETE_TEXT, teamName(team));
      return false;
    }
    return true;
  }

  /**
   * Finds `needed` of the player's teams against city officers in which no hero is defeated. Returns their numbers from
   * 1 to 5, or false if there are too few. With `askPlayer`, a message then says why.
   */
  checkOfficerTeam(needed: number, askPlayer = true): number[] | false {
    const { readyTeams, teamsWithHeroes, defeatedHeroes } = findOfficerTeams(needed);
    if (readyTeams.length >= needed) return readyTeams;
    if (!askPlayer) return false;
    if (teamsWithHeroes < needed) prompt(TOO_FEW_TEXT);
    else prompt(`${TemplateReader.getLanguageById(Text.TOO_MANY_FALLEN)} (${defeatedHeroes.join(', ')})`);
    return false;
  }
}

/**
 * Searches the saved teams against city officers until `needed` of them are ready: none of their heroes is defeated.
 * Teams without heroes are left out.
 */
function findOfficerTeams(needed: number): {
  readyTeams: number[];
  teamsWithHeroes: number;
  defeatedHeroes: string[];
} {
  let teamsWithHeroes = 0;
  const readyTeams: number[] = [];
  const defeatedHeroes: string[] = [];
  for (let team = 0; team < OFFICER_TEAMS && readyTeams.length < needed; team++) {
    const heroes = savedOfficerTeam(team);
    if (!heroes.length) continue;
    teamsWithHeroes++;
    const defeated = defeatedAmong(heroes);
    defeatedHeroes.push(...defeated.map(heroName));
    // The result numbers the teams from 1.
    if (!defeated.length) readyTeams.push(team + 1);
  }
  return { readyTeams, teamsWithHeroes, defeatedHeroes };
}

/** Ids of those heroes of a team who were defeated by city officers. */
const defeatedAmong = (uids: readonly number[]) =>
  uids.map((uid) => HeroData.getHeroByUid(uid)?.id).filter((id) => id && ManageBasis.CityData.CityOfficer_ISDEAD(id));

/** Uids of the heroes in a saved team against city officers. */
function savedOfficerTeam(team: number): number[] {
  return splitList(HeroTeamLogic.inst.m_aryTeam[officerTeamId(team)])
    .map(Number)
    .filter((uid) => uid > 0);
}
