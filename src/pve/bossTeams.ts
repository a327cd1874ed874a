import { BattleType } from '../core/BattleType';
import { TemplateReader } from '../core/TemplateReader';
import { BanLogic } from '../hero/teams/BanLogic';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { teamSize } from '../hero/teams/teamRules';
import { LegionBossData } from '../legion/LegionBossData';

/** Uids of the strongest heroes that meet a boss's rule `ban`; null if they do not make a full team. */
function autoTeamJTSL(ban: string): number[] | null {
  const formation = TemplateReader.getTemplateById(TemplateReader.FORMATION, BattleType.COMBAT_TYPE_LEGION_BOSS);
  const { min, max } = teamSize(formation?.num ?? -1);
  const candidates = heroCandidates().sort((a, b) => b.heroData.strength - a.heroData.strength);
  const potentials = new Map(candidates.map(({ heroData }) => [heroData.id, heroData.potential]));
  const rules = ban ? new BanLogic(ban) : null;
  const admits = (team: number[]) => !rules || rules.checkTeam(team, potentials);
  const team = [...new Set(rules?.autoTeam(candidates, potentials))].slice(0, max);
  for (const { heroData } of candidates)
    if (team.length < max && !team.includes(heroData.id) && admits([...team, heroData.id])) team.push(heroData.id);
  return team.length >= min && admits(team) ? team.map((id) => HeroData.HeroIdToUId(id)) : null;
}

/** Teams for the next `attacks` bosses, separated by "|"; null if no team can fight the first one. */
export function bossTeams(attacks: number): string | null {
  const first = LegionBossData.BossMainInfo?.instId ?? 0;
  const teams = LegionBossData.inst.BossTMArr.slice(first, first + attacks).map(({ ban }) => autoTeamJTSL(ban));
  return teams[0] ? teams.map((team) => (team ?? []).join()).join('|') : null;
}
