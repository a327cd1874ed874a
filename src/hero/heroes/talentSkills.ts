import { splitList } from '../../core/splitList';
import type { HeroDataClass } from './HeroDataClass';

/** An entry of the column `talentSkill`: position of the talent, an unused value, and the id of its skill. */
export function getTalentSkill(talentSkill: string, index: number): string[] {
  return (talentSkill ?? '').split(',')[index]?.split(':') ?? [];
}

export function getTalent(talentSkill: string): number[] {
  return talentsWithSkill(talentSkill).map(({ skill }) => skill);
}

/**
 * Id of the talent skill of a hero who has activated all talents up to `position`. Only the last talent skill that he
 * has reached counts; the list is empty if there is none.
 */
export function getTalentSkillAry(talentSkill: string, position: number): number[] {
  return talentsWithSkill(talentSkill)
    .filter((entry) => entry.position <= position)
    .slice(-1)
    .map(({ skill }) => skill);
}

export function getRightTalentIDX(hero: HeroDataClass): number {
  return talentsWithSkill(hero.talentSkill).filter((entry) => entry.position <= hero.talentSite).length - 1;
}

export function isTalentActive(hero: HeroDataClass, index = 0): boolean {
  return index <= getRightTalentIDX(hero);
}

/** Reads the talents that give a skill from "position:unused:skill,…". */
export function talentsWithSkill(talentSkill: string): { position: number; skill: number }[] {
  return splitList(talentSkill).map((entry) => {
    const [position, , skill] = entry.split(':').map(Number);
    return { position, skill };
  });
}
