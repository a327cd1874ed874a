import { GameDataConfig } from '../../../core/GameDataConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import { HeroData } from '../../heroes/HeroData';

const STAGE_TEXT = 202019;

/**
 * Text such as "Awakening stage 2": the stage at which the hero's skill number `place`, counted from 0, awakens. The
 * first star after the last ordinary star is stage 1.
 */
export function awakeningStage(place: number, text: TextId = STAGE_TEXT): string {
  return TemplateReader.getLanguageById(
    text,
    GameDataConfig.HERO_UPSKILL_STAR[place] - GameDataConfig.HERO_WITHOUT_UPSKILL,
  );
}

export function baseForm(skill: number): number {
  return HeroData.isJXSkill(skill) ? HeroData.changeSkillID(skill) : skill;
}

export function awakenedForm(skill: number): number {
  return HeroData.isJXSkill(skill) ? skill : HeroData.changeSkillID(skill);
}
