import { splitList } from '../../core/splitList';
import type { HeroDataClass } from './HeroDataClass';

export function getTalentSkill(talentSkill: string, index: number): string[] {
  return (talentSkill ?? '').split(',')[index]?.split(':') ?? [];
}

export function getTalent(talentSkill: string): number[] {
  return talents(talentSkill).map(({ skill }) => skill);
}

/** The talent skill in effect at a position. A later talent skill replaces the earlier ones. */
export function getTalentSkillAry(talentSkill: string, position: number): number[] {
  return talents(talentSkill)
    .filter((entry) => entry.position <= position)
    .slice(-1)
    .map(({ skill }) => skill);
}

export function getRightTalentIDX(hero: HeroDataClass): number {
  return talents(hero.talentSkill).filter((entry) => entry.position <= hero.talentSite).length - 1;
}

export function isTalentActive(hero: HeroDataClass, index = 0): boolean {
  return index <= getRightTalentIDX(hero);
}

function talents(talentSkill: string): { position: number; skill: number }[] {
  return splitList(talentSkill).map((entry) => {
    const [position, , skill] = entry.split(':').map(Number);
    return { position, skill };
  });
}
