import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { teamName } from '../../ui/widgets/teamName';
import { HeroData } from '../heroes/HeroData';
import { HeroTeamLogic } from './HeroTeamLogic';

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
    const index = Object.keys(this.tem_MapHero).find((key) =>
      this.tem_MapHero[Number(key)]?.heros?.some((hero) => Number(hero) === Number(uid) && Number(uid) > 0),
    );
    return index === undefined ? undefined : Number(index);
  }

  /** Whether the first `teams` teams are complete. With `askPlayer`, a message names the first incomplete team. */
  checkTeamNum(askPlayer = true, teams = 3): boolean {
    for (let i = 0; i < teams; i++) {
      if ((this.tem_MapHero[i]?.heros ?? []).filter((uid) => Number(uid) > 0).length >= MAX_TEAM_HEROES) continue;
      if (askPlayer) prompt(INCOMPLETE_TEXT, teamName(i));
      return false;
    }
    return true;
  }

  /** Numbers of the player's teams against city officers that can fight, or false if there are fewer than `needed`. */
  checkOfficerTeam(needed: number, askPlayer = true): number[] | false {
    let teamsWithHeroes = 0;
    const readyTeams: number[] = [];
    const defeatedHeroes: string[] = [];
    for (let team = 1; team <= OFFICER_TEAMS && readyTeams.length < needed; team++) {
      const saved = HeroTeamLogic.inst.m_aryTeam[1000 * BattleType.COMBAT_TYPE_OFFICER + team];
      if (!saved) continue;
      const heroes = saved
        .split(',')
        .map(Number)
        .filter((uid) => uid > 0);
      if (heroes.length) teamsWithHeroes++;
      const fallen = heroes
        .map((uid) => HeroData.getHeroByUid(uid)?.id)
        .filter((id) => id && ManageBasis.CityData.CityOfficer_ISDEAD(id));
      defeatedHeroes.push(...fallen.map(heroName));
      if (heroes.length && !fallen.length) readyTeams.push(team);
    }
    if (teamsWithHeroes >= needed && readyTeams.length >= needed) return readyTeams;
    if (askPlayer)
      prompt(
        teamsWithHeroes < needed
          ? TOO_FEW_TEXT
          : `${TemplateReader.getLanguageById(Text.TOO_MANY_FALLEN)} (${defeatedHeroes.join(', ')})`,
      );
    return false;
  }
}
