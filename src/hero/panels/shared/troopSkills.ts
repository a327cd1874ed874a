import { ResConfig } from '../../../core/ResConfig';
import type { UiText } from '../../../engine/ui/UiText';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import type { SkillSlot } from './skillCell';

const BEST = 5;
const USUAL = 3;
const AWAKENED = 2;
const PAGE = { troops: 3, learned: 0, named: 1, noLevel: 1 };

/** Whether the id is that of an awakened skill of a troop type. */
export const isAwakenedSkill = (skill: number): boolean => skill % 100 === AWAKENED;

/** The part of a skill's id that is the same before and after its awakening. */
export const skillBase = (skill: number): number => Math.floor(skill / 100);

export function showGrade(text: UiText, [name, colour]: readonly [string, number]): void {
  text.text = name;
  text.color = ResConfig.getTxtQulityColor(colour);
}

export function showSkillGrade(text: UiText, skill: number): void {
  showGrade(text, CampData.inst.getColorByGrade(isAwakenedSkill(skill) ? BEST : USUAL)!);
}

/** Shows a skill of a troop type with its grade and name. Returns "type:id:level" for the popup that explains it. */
export function showTroopSkill(slot: SkillSlot, skill: number, active = PAGE.learned): string {
  const entry = `${ComSlot.A_SKILLS}:${skill}:1`;
  ComSlot.setComSlot(slot, entry, false).setOnClick(false);
  slot.setPage('c_tpye', PAGE.troops);
  slot.setPage('c_name', PAGE.named);
  slot.setPage('c_lv', PAGE.noLevel);
  slot.setPage('c_active', active);
  showSkillGrade(slot.getChild('text_quality'), skill);
  return entry;
}
