import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { getHeroById } from './ownHeroes';
import { TALENT_STAR, SkillList } from './rules';
import { getHeroAllSkill } from './skillSets';

type Id = number | string;

/** Kinds of skills whose unlocking is shown. */
export enum SkillKind {
  BATTLE,
  /** Works while the hero is stationed. */
  STATIONED,
  TALENT,
}

/** Whether heroes unlock skills with training ranks instead of stars. The client's edition decides this. */
export const learnsByTraining = (): boolean => CharData.isTV();

/** Number of skills of this kind that a hero has unlocked, or would have at the star or rank `reached`. */
export function getGradeNum(heroId: Id, kind = SkillKind.BATTLE, reached?: number): number {
  const hero = getHeroById(heroId);
  const starOrRank = reached ?? (learnsByTraining() ? hero?.rank : hero?.star) ?? 0;
  return unlockingStars(heroId, kind).filter((needed) => needed <= starOrRank).length;
}

export function getLockRank(index: number, heroId: Id, kind: number): number {
  return learnsByTraining() ? (unlockingStars(heroId, kind)[index] ?? -1) : -1;
}

/**
 * The next skills that a hero with `star` stars unlocks by gaining more, each as "kind:star:skill": a battle skill, a
 * skill for stationed heroes, or both if the same star unlocks them.
 */
export function getHeroSkillByStar(heroId: Id, star: number): string[] {
  if (learnsByTraining() || !TemplateReader.getTemplateById(TemplateReader.HERO, heroId)) return [];
  const hero = getHeroById(heroId);
  const skills = getHeroAllSkill(heroId);
  const nextSkills = [
    nextSkillOfKind(heroId, SkillKind.BATTLE, star, skills[SkillList.BATTLE], hero?.FSkLv),
    nextSkillOfKind(heroId, SkillKind.STATIONED, star, skills[SkillList.STATIONED], hero?.ASkLv),
  ].filter((next) => !!next);
  const nextStar = Math.min(...nextSkills.map((next) => next.star));
  const skillsOfNextStar = nextSkills.filter((next) => next.star === nextStar);
  return skillsOfNextStar
    .filter(({ skill, isUnlocked }) => skill && !isUnlocked)
    .map(({ kind, skill }) => `${kind}:${nextStar}:${skill}`);
}

/**
 * The first skill of a kind that needs more stars than `star`, with the star that unlocks it; null if there is none.
 * `levels` has the present levels of the hero's `skills`. A skill with a level is already unlocked.
 */
function nextSkillOfKind(
  heroId: Id,
  kind: SkillKind,
  star: number,
  skills: readonly number[],
  levels: readonly number[] = [],
): { kind: SkillKind; star: number; skill: number; isUnlocked: boolean } | null {
  const neededStars = unlockingStars(heroId, kind);
  const place = neededStars.findIndex((neededStar) => neededStar > star);
  if (place < 0) return null;
  return { kind, star: neededStars[place], skill: skills[place], isUnlocked: levels[place] > 0 };
}

/** Text over a locked skill: the star or training rank that unlocks it. */
export function getSkillMask(index: number, heroId: Id, kind: number): string {
  if (kind === SkillKind.TALENT) return TemplateReader.getLanguageById(Text.STAR, TALENT_STAR);
  return TemplateReader.getLanguageById(
    learnsByTraining() ? Text.TRAINING_RANK : Text.STAR,
    unlockingStars(heroId, kind)[index] ?? '',
  );
}

export function getSkillStarTip(index: number, heroId: Id, kind: number): string {
  if (learnsByTraining()) return TemplateReader.getLanguageById(Text.TRAIN_TO_LEARN);
  return TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, unlockingStars(heroId, kind)[index] ?? '');
}

/** Stars that unlock the skills of a kind, or training ranks if `learnsByTraining`. The table has "1,2,3,4;1,3". */
function unlockingStars(heroId: Id, kind: number): number[] {
  const starsByKind = TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.skill ?? '';
  return splitPlaces(starsByKind.split(';')[kind]).map(Number);
}
