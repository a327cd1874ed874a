import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { jobLevelName, skillSteps } from '../shared/jobs';
import { Look, skillOwner } from '../shared/skillCell';
import { SITES_PER_PAGE } from '../shared/talents';
import type { ShownHero } from './detailRecords';

const TALENT_PAGE_TEXT = 201210;

export enum Group {
  battle,
  interior,
  talent,
  job,
}

export type AnyShown = HeroDataClass | ShownHero;

export interface SkillCell {
  type: number;
  skill: number;
  /** Level of the skill; 0 is not shown. */
  level: number;
  look: Look;
  /** Text that says what opens the skill; empty if it is open. */
  mask: string;
  /** Id of the hero to whom the skill originally belongs. */
  owner: number;
  top: boolean;
  /** Data for the skill popup: type, skill id, level, whether it is locked, position of the skill, hero id. */
  tip: number[];
  desc: string;
}

/** Levels of the hero's four skills. Some records hold a list, others one field for each skill. */
function levelsOf(hero: AnyShown, kind: 'FSkLv' | 'ASkLv'): number[] {
  const fields = hero as unknown as Record<string, number[] & number>;
  return fields[kind] ?? [0, 1, 2, 3].map((i) => fields[kind + i] || 0);
}

export function skillCells(hero: AnyShown, group: Group, isMax: boolean): SkillCell[] {
  const type = group === Group.interior ? GameDataConfig.COST_TYPE_ASKILL : GameDataConfig.COST_TYPE_SKILL;
  const cell = (skill: number, more: Partial<SkillCell>): SkillCell => {
    const look = hero.uid || isMax ? Look.learned : Look.notOwned;
    return { type, skill, level: 0, look, mask: '', owner: hero.id, top: false, tip: [], desc: '', ...more };
  };
  if (group === Group.talent)
    return HeroData.getTalent(hero.talentSkill).map((skill, i) => cell(skill, talent(hero, skill, i, type)));
  if (group === Group.job) {
    return (hero.secondJob ? skillSteps(hero.secondJob) : []).map(({ site, level, skill }) =>
      cell(skill, {
        tip: [type, skill, 0, 0, 0, 0],
        ...(hero.jobSite < site && {
          look: Look.ofJob,
          mask: TemplateReader.getLanguageById(Text.JOB_LEVEL, jobLevelName(level)),
        }),
      }),
    );
  }
  const levels = levelsOf(hero, group === Group.battle ? 'FSkLv' : 'ASkLv');
  return (group === Group.battle ? hero.FSkId : hero.ASkId).map((skill, i) => {
    const hasLevels = !!hero.uid || isMax;
    const level = hasLevels ? levels[i] : 0;
    const locked = !hasLevels || (!!hero.uid && level < 1);
    return cell(skill, {
      level,
      top: level >= HeroData.HeroSkillLv,
      tip: [type, skill, hasLevels ? level : 1, locked ? 1 : 0, i, hero.id],
      owner: group === Group.battle ? skillOwner(skill) : hero.id,
      ...(hero.uid && locked && { look: Look.locked, mask: HeroData.getSkillMask(i, hero.id, group) }),
    });
  });
}

function talent(hero: AnyShown, skill: number, index: number, type: number): Partial<SkillCell> {
  const site = Number(HeroData.getTalentSkill(hero.talentSkill, index)[0]);
  const reached = HeroData.getTalentSkillAry(hero.talentSkill, site);
  return {
    tip: [type, skill, 1, 0, index, 0],
    desc: reached.length ? HeroData.getSkillDescs(reached, hero.id) : HeroData.getSkillDesc(skill, 1),
    ...(hero.uid &&
      hero.talentSite < site && {
        look: Look.locked,
        mask: TemplateReader.getLanguageById(TALENT_PAGE_TEXT, Math.floor(site / SITES_PER_PAGE)),
      }),
  };
}
