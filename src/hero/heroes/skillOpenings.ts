import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { getHeroById } from './ownHeroes';
import { TALENT_STAR } from './rules';
import { getHeroAllSkill } from './skillSets';

type Id = number | string;

const NORMAL = 0;
const TALENT = 2;

export function getGradeNum(heroId: Id, kind = NORMAL, reached?: number): number {
  const hero = getHeroById(heroId);
  const progress = CharData.isTV() ? hero?.rank : hero?.star;
  return unlockingStars(heroId, kind).filter((needed) => needed <= (reached ?? progress ?? 0)).length;
}

export function getLockRank(index: number, heroId: Id, kind: number): number {
  return CharData.isTV() ? (unlockingStars(heroId, kind)[index] ?? -1) : -1;
}

/**
 * The skills that a hero with `star` stars unlocks next, each as "kind:star:skill". Kind 0 is a battle skill, kind 1 a
 * skill of a stationed hero.
 */
export function getHeroSkillByStar(heroId: Id, star: number): string[] {
  if (CharData.isTV() || !TemplateReader.getTemplateById(TemplateReader.HERO, heroId)) return [];
  const hero = getHeroById(heroId);
  const lists = getHeroAllSkill(heroId);
  const next = [0, 1].flatMap((kind) => {
    const stars = unlockingStars(heroId, kind);
    const index = stars.findIndex((needed) => needed > star);
    return index < 0 ? [] : [{ kind, index, star: stars[index] }];
  });
  const nearest = Math.min(...next.map((entry) => entry.star));
  return next.flatMap(({ kind, index, star: needed }) => {
    const skill = lists[kind + 1][index];
    const level = (kind ? hero?.ASkLv : hero?.FSkLv)?.[index] ?? 0;
    return needed === nearest && skill && level <= 0 ? [`${kind}:${needed}:${skill}`] : [];
  });
}

/** Text over a locked skill: the star or training rank that unlocks it. */
export function getSkillMask(index: number, heroId: Id, kind: number): string {
  if (kind === TALENT) return TemplateReader.getLanguageById(Text.STAR, TALENT_STAR);
  return TemplateReader.getLanguageById(
    CharData.isTV() ? Text.TRAINING_RANK : Text.STAR,
    unlockingStars(heroId, kind)[index] ?? '',
  );
}

export function getSkillStarTip(index: number, heroId: Id, kind: number): string {
  if (CharData.isTV()) return TemplateReader.getLanguageById(Text.TRAIN_TO_LEARN);
  return TemplateReader.getLanguageById(Text.SKILL_OPENS_AT_STAR, unlockingStars(heroId, kind)[index] ?? '');
}

/** Star at which each skill of a kind is unlocked (the training rank if `CharData.isTV()`). */
function unlockingStars(heroId: Id, kind: number): number[] {
  const skill = TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.skill ?? '';
  return splitPlaces(skill.split(';')[kind]).map(Number);
}
