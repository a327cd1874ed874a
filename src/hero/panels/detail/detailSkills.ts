import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { talentsWithSkill } from '../../heroes/talentSkills';
import { jobLevelName, skillSteps } from '../shared/jobs';
import { Look, skillOwner } from '../shared/skillCell';
import { SITES_PER_PAGE } from '../shared/talents';
import type { ShownHero } from './detailRecords';

const TALENT_PAGE_TEXT = 201210;

export enum Group {
  BATTLE,
  /** Skills that work while the hero is stationed. */
  INTERIOR,
  TALENT,
  JOB,
}

export type AnyShown = HeroDataClass | ShownHero;

export interface SkillCell {
  type: number;
  skill: number;
  /** Level of the skill; 0 is not shown. */
  level: number;
  look: Look;
  /** Text that says what opens the skill; empty if it is open. */
  unlockText: string;
  /** Id of the hero to whom the skill originally belongs. */
  owner: number;
  isAtTopLevel: boolean;
  /** Data for the skill popup: type, skill id, level, whether it is locked, position of the skill, hero id. */
  popupData: number[];
  /** Replaces the description in the skill popup, if not empty. */
  popupDescription: string;
}

/** Levels of the hero's four skills. Some records hold a list, others one field for each skill. */
function levelsOf(hero: AnyShown, kind: 'FSkLv' | 'ASkLv'): number[] {
  const fields = hero as unknown as Record<string, number[] & number>;
  return fields[kind] ?? [0, 1, 2, 3].map((i) => fields[kind + i] || 0);
}

/** The skills of one group, with what the list shows for each. With `isMax`, all levels are at their maximum. */
export function skillCells(hero: AnyShown, group: Group, isMax: boolean): SkillCell[] {
  if (group === Group.TALENT) return talentCells(hero, isMax);
  return group === Group.JOB ? jobCells(hero, isMax) : levelledCells(hero, group, isMax);
}

/** Data for the skill popup. */
function tipOf(type: number, skill: number, { level = 0, isLocked = false, place = 0, heroId = 0 } = {}): number[] {
  return [type, skill, level, isLocked ? 1 : 0, place, heroId];
}

/** Creates the cell of an unlocked skill that shows no level. `details` replaces these values. */
function createCell(hero: AnyShown, isMax: boolean, skill: number, details: Partial<SkillCell>): SkillCell {
  return {
    type: GameDataConfig.COST_TYPE_SKILL,
    skill,
    level: 0,
    // Only heroes whom a player owns have a uid.
    look: hero.uid || isMax ? Look.learned : Look.notOwned,
    unlockText: '',
    owner: hero.id,
    isAtTopLevel: false,
    popupData: [],
    popupDescription: '',
    ...details,
  };
}

/**
 * Battle skills or skills for stationed heroes, which have levels. The skill of an owned hero is locked until it has
 * level 1.
 */
function levelledCells(hero: AnyShown, group: Group.BATTLE | Group.INTERIOR, isMax: boolean): SkillCell[] {
  const isBattle = group === Group.BATTLE;
  const type = isBattle ? GameDataConfig.COST_TYPE_SKILL : GameDataConfig.COST_TYPE_ASKILL;
  const skills = isBattle ? hero.FSkId : hero.ASkId;
  const levels = levelsOf(hero, isBattle ? 'FSkLv' : 'ASkLv');
  const isOwned = !!hero.uid;
  const hasLevels = isOwned || isMax;
  return skills.map((skill, place) => {
    const popupWith = (level: number, isLocked: boolean) =>
      tipOf(type, skill, { level, isLocked, place, heroId: hero.id });
    // A battle skill that the hero has got by exchange belongs to another hero.
    const cell = createCell(hero, isMax, skill, { type, owner: isBattle ? skillOwner(skill) : hero.id });
    // The popup describes level 1 if there are no levels.
    if (!hasLevels) return { ...cell, popupData: popupWith(1, true) };
    const level = levels[place];
    const isLocked = isOwned && level < 1;
    return {
      ...cell,
      level,
      isAtTopLevel: level >= HeroData.HeroSkillLv,
      popupData: popupWith(level, isLocked),
      ...(isLocked && { look: Look.locked, unlockText: HeroData.getSkillMask(place, hero.id, group) }),
    };
  });
}

/** In the tables, each level of the talent skill is a skill of its own with a single level. */
const SINGLE_LEVEL = 1;

/** A cell for each level of the talent skill. The hero reaches a level by activating its talent site. */
function talentCells(hero: AnyShown, isMax: boolean): SkillCell[] {
  const { talentSkill } = hero;
  const isOwned = !!hero.uid;
  return talentsWithSkill(talentSkill).map(({ position: site, skill }, index) => {
    const isLocked = isOwned && hero.talentSite < site;
    // Site 9 is the last one of page 1.
    const page = Math.floor(site / SITES_PER_PAGE);
    return createCell(hero, isMax, skill, {
      level: index + 1,
      popupData: tipOf(GameDataConfig.COST_TYPE_SKILL, skill, { level: SINGLE_LEVEL, place: index }),
      popupDescription: HeroData.getSkillDescs(HeroData.getTalentSkillAry(talentSkill, site), hero.id),
      ...(isLocked && { look: Look.locked, unlockText: TemplateReader.getLanguageById(TALENT_PAGE_TEXT, page) }),
    });
  });
}

/** The skills of the second job; none if the hero has no second job. */
function jobCells(hero: AnyShown, isMax: boolean): SkillCell[] {
  const steps = hero.secondJob ? skillSteps(hero.secondJob) : [];
  return steps.map(({ site: step, level: jobLevel, skill }) => {
    const cell = createCell(hero, isMax, skill, { popupData: tipOf(GameDataConfig.COST_TYPE_SKILL, skill) });
    const isLearned = hero.jobSite >= step;
    if (isLearned) return cell;
    const unlockText = TemplateReader.getLanguageById(Text.JOB_LEVEL, jobLevelName(jobLevel));
    return { ...cell, look: Look.ofJob, unlockText };
  });
}
