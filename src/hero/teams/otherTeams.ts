import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { InstanceZSXYLogic } from '../../pve/west/InstanceZSXYLogic';
import { TowerData } from '../../pve/tower/TowerData';
import { teamName } from '../../ui/widgets/teamName';
import { CommonBattleTeamData } from './CommonBattleTeamData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { battleOf, type TeamDraft } from './teamDraft';

/** Another team of the same battle type that contains the hero. */
interface OtherTeam {
  index: number;
  name: string;
}

const TOWER_TEAM_TEXT = 106008;

/** The teams of a battle type: finds the team of a hero, and the name of a team. */
export interface Teams {
  indexOf(hero: HeroDataClass): number | undefined;
  nameOf(index: number): string;
}

export const COMMON_TEAMS: Teams = {
  indexOf: (hero) => CommonBattleTeamData.inst.getGroupIdx(hero.uid),
  nameOf: teamName,
};
export const EXPEDITION_TEAMS: Teams = {
  indexOf: (hero) => InstanceZSXYLogic.data.getGroupIdx(hero.id),
  nameOf: (index) => TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, index)?.name ?? '',
};
export const TOWER_TEAMS: Teams = {
  indexOf: (hero) => TowerData.inst.getGroupIdx(hero.uid),
  nameOf: (index) => TemplateReader.getLanguageById(TOWER_TEAM_TEXT, index),
};
const TEAMS_OF: Record<number, Teams | undefined> = {
  [BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY]: COMMON_TEAMS,
  [BattleType.COMBAT_TYPE_OFFICER]: COMMON_TEAMS,
  [BattleType.COMBAT_TYPE_ZSXY_ZS]: EXPEDITION_TEAMS,
  [BattleType.COMBAT_TYPE_TOWER]: TOWER_TEAMS,
};

/** The team that contains the hero; null if this is the edited team or there is none. */
export function otherTeam(team: TeamDraft, hero: HeroDataClass): OtherTeam | null {
  if (battleOf(team) === BattleType.COMBAT_TYPE_GROUPS) {
    const group = ManageBasis.PlayerGroupsData?.getGroups(hero.id);
    return group && group.nUID !== team.m_param.nGroupUID ? { index: group.nUID, name: group.strName } : null;
  }
  const teams = TEAMS_OF[battleOf(team)];
  const index = teams && otherIndex(team, teams, hero);
  return index === undefined ? null : { index, name: teams!.nameOf(index) };
}

/** Index of the team that contains the hero; undefined if this is the edited team or there is none. */
export function otherIndex(team: TeamDraft, teams: Teams, hero: HeroDataClass): number | undefined {
  const index = teams.indexOf(hero);
  return index === team.m_param.nGroupUID ? undefined : index;
}
