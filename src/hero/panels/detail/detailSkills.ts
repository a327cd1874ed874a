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
function tipOf(type: number, skill: number, { level = 0, isLocked = false, place = 0, heroId = 0 }): number[] {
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
    const level = hasLevels ? levels[place] : 0;
    const isUnlearned = isOwned && level < 1;
    // The popup describes the first level of a skill if no player owns the hero.
    const popupLevel = hasLevels ? level : 1;
    const isLocked = !hasLevels || isUnlearned;
    return createCell(hero, isMax, skill, {
      type,
      level,
      isAtTopLevel: level >= HeroData.HeroSkillLv,
      popupData: tipOf(type, skill, { level: popupLevel, isLocked, place, heroId: hero.id }),
      owner: isBattle ? skillOwner(skill) : hero.id,
      ...(isUnlearned && { look: Look.locked, unlockText: HeroData.getSkillMask(place, hero.id, group) }),
    });
  });
}

/** One cell for each level of the talent skill. The hero reaches a level by activating its talent site. */
function talentCells(hero: AnyShown, isMax: boolean): SkillCell[] {
  // "site:unused:skill,…", with one entry for each level.
  const { talentSkill } = hero;
  return HeroData.getTalent(talentSkill).map((skill, index) => {
    const neededSite = Number(HeroData.getTalentSkill(talentSkill, index)[0]);
    const isLocked = !!hero.uid && hero.talentSite < neededSite;
    const neededPage = Math.floor(neededSite / SITES_PER_PAGE);
    const skillsAtSite = HeroData.getTalentSkillAry(talentSkill, neededSite);
    const description = skillsAtSite.length
      ? HeroData.getSkillDescs(skillsAtSite, hero.id)
      : HeroData.getSkillDesc(skill, 1);
    return createCell(hero, isMax, skill, {
      popupData: tipOf(GameDataConfig.COST_TYPE_SKILL, skill, { level: 1, place: index }),
      popupDescription: description,
      ...(isLocked && { look: Look.locked, unlockText: TemplateReader.getLanguageById(TALENT_PAGE_TEXT, neededPage) }),
    });
  });
}

/** The skills of the second job; none if the hero has no second job. */
function jobCells(hero: AnyShown, isMax: boolean): SkillCell[] {
  const steps = hero.secondJob ? skillSteps(hero.secondJob) : [];
  return steps.map(({ site: step, level, skill }) => {
    const isLocked = hero.jobSite < step;
    return createCell(hero, isMax, skill, {
      popupData: tipOf(GameDataConfig.COST_TYPE_SKILL, skill, {}),
      ...(isLocked && {
        look: Look.ofJob,
        unlockText: TemplateReader.getLanguageById(Text.JOB_LEVEL, jobLevelName(level)),
      }),
    });
  });
}
