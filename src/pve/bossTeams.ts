import { BattleType } from '../core/BattleType';
import { TemplateReader } from '../core/TemplateReader';
import { BanLogic } from '../hero/teams/BanLogic';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { teamSize } from '../hero/teams/teamRules';
import { LegionBossData } from '../legion/LegionBossData';

/** Value of the column `num` for a team of any size. */
const ANY_NUMBER = -1;

/**
 * Chooses a team of strong heroes against a legion boss. `ban` is the boss's rule for teams. Returns the heroes' uids;
 * null if the player lacks heroes who meet the rule.
 */
function autoTeamJTSL(ban: string): number[] | null {
  const formation = TemplateReader.getTemplateById(TemplateReader.FORMATION, BattleType.COMBAT_TYPE_LEGION_BOSS);
  const { min, max } = teamSize(formation?.num ?? ANY_NUMBER);
  const strongestFirst = heroCandidates().sort((a, b) => b.heroData.strength - a.heroData.strength);
  // A rule can demand heroes of a certain grade.
  const grades = new Map(strongestFirst.map(({ heroData }) => [heroData.id, heroData.potential]));
  const rule = ban ? new BanLogic(ban) : null;
  const meetsRule = (team: number[]) => !rule || rule.checkTeam(team, grades);
  const demandedHeroes = new Set(rule?.autoTeam(strongestFirst, grades));
  const team = [...demandedHeroes].slice(0, max);
  // Fills the other places with the strongest heroes that the rule allows.
  for (const { heroData } of strongestFirst) {
    const { id } = heroData;
    const hasPlace = team.length < max && !team.includes(id);
    if (hasPlace && meetsRule([...team, id])) team.push(id);
  }
  const isValid = team.length >= min && meetsRule(team);
  return isValid ? team.map((id) => HeroData.HeroIdToUId(id)) : null;
}

/**
 * Teams for the next `attacks` bosses, separated by "|"; null if no team can fight the first one. A later boss without
 * a team has an empty entry.
 */
export function bossTeams(attacks: number): string | null {
  const nextBoss = LegionBossData.BossMainInfo?.instId ?? 0;
  const teams = LegionBossData.inst.BossTMArr.slice(nextBoss, nextBoss + attacks).map(({ ban }) => autoTeamJTSL(ban));
  return teams[0] ? teams.map((team) => (team ?? []).join()).join('|') : null;
}
