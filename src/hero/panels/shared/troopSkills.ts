import { ResConfig } from '../../../core/ResConfig';
import type { UiText } from '../../../engine/ui/UiText';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import { type SkillSlot, Look, SlotKind, LevelBadge } from './skillCell';

/** Grades of troop skills, as numbers for `getColorByGrade`. */
export enum SkillGrade {
  USUAL = 3,
  AWAKENED = 5,
}

// The id of a troop skill ends in 01, and in 02 after its awakening.
const ORDINARY_ENDING = 1;
const AWAKENED_ENDING = 2;

export const isAwakenedSkill = (skill: number): boolean => skill % 100 === AWAKENED_ENDING;

/** The part of a skill's id that is the same before and after its awakening. */
export const skillBase = (skill: number): number => Math.floor(skill / 100);

/**
 * The next star that awakens a skill of the troops; -1 for none. `getNextJXSite` returns the skill's slot by default.
 */
export const nextAwakeningStar = (star: number): number => CampData.inst.getNextJXSite(star, 1);

export const ordinarySkill = (base: number): number => 100 * base + ORDINARY_ENDING;

export const awakenedSkill = (base: number): number => 100 * base + AWAKENED_ENDING;

export function showGrade(text: UiText, [name, colour]: readonly [string, number]): void {
  text.text = name;
  text.color = ResConfig.getTxtQulityColor(colour);
}

export function showSkillGrade(text: UiText, skill: number): void {
  const grade = isAwakenedSkill(skill) ? SkillGrade.AWAKENED : SkillGrade.USUAL;
  showGrade(text, CampData.inst.getColorByGrade(grade)!);
}

/** Shows a skill of a troop type with its grade and name. Returns "type:id:level" for the popup that explains it. */
export function showTroopSkill(slot: SkillSlot, skill: number, look = Look.learned): string {
  const popupText = `${ComSlot.A_SKILLS}:${skill}:1`;
  ComSlot.setComSlot(slot, popupText, false).setOnClick(false);
  slot.setPage('c_tpye', SlotKind.TROOPS);
  slot.setPage('c_name', true);
  slot.setPage('c_lv', LevelBadge.HIDDEN);
  slot.setPage('c_active', look);
  showSkillGrade(slot.getChild('text_quality'), skill);
  return popupText;
}
