import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import { type LinkedHero } from './linkGroups';

// Portraits and skills of heroes whose skills trigger each other.

const TO_UNLOCK_TEXT = 105345;

enum NameLabel {
  SHOWN,
  HIDDEN,
}

enum SkillLook {
  LEARNED = 0,
  LOCKED = 2,
}

export type Slot = UiOf<'Common/Com_Slot_Default'>;

/** Shows a hero's portrait, with a text below it instead of his name. */
export function showHero(slot: Slot, hero: LinkedHero, note = ''): void {
  const filled = ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${hero.id}:1`, false, 0, hero.potential);
  filled.setName(note).setShowName(!!note);
  slot.getChild('text_name').color = GameDataConfig.RGB_C_CREAM;
  slot.setPage('c_name', NameLabel.SHOWN);
}

/** Text over a skill that the hero has not learned. */
function maskOf(hero: LinkedHero, skill: number): string {
  return HeroData.getSkillMask(hero.FSkId.indexOf(skill), hero.id, 0);
}

/** Says what the player must do for the hero to learn the skill. */
export function howToLearn(hero: LinkedHero, skill: number): string {
  return maskOf(hero, skill) + TemplateReader.getLanguageById(TO_UNLOCK_TEXT);
}

export function showSkill(slot: Slot, hero: LinkedHero, skill: number, level: number): void {
  ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_SKILL}:${skill}:${level}`, true);
  const isLearned = level > 0;
  slot.setPage('c_skilltips', false);
  slot.setPage('c_active', isLearned ? SkillLook.LEARNED : SkillLook.LOCKED);
  slot.getChild('txt_mask').text = isLearned ? '' : maskOf(hero, skill);
}
