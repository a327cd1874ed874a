import { ResConfig } from '../../../core/ResConfig';
import type { PointerInfo } from '../../../engine/Input';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { ComSlot } from '../../../ui/widgets/ComSlot';

export type SkillCell = UiOf<'Hero3/skill_cell'> | UiOf<'Hero3/skill_choice'>;
export type SkillSlot = UiOf<'Common/skill_slot'>;

/** Pages of a skill slot. */
export enum Look {
  learned = 0,
  locked = 2,
  notOwned = 3,
  ofJob = 4,
  later = 7,
  barred = 8,
}

/** The hero who first had a skill stands in its number, awakened or not. */
export function skillOwner(skill: number): number {
  return Number(String(skill).slice(3, 7));
}

/** A skill with its level on a plate, which a level of 0 leaves out. */
export function showSkill(
  slot: SkillSlot,
  skill: number,
  level: number,
  look = Look.learned,
  type = ComSlot.SKILL,
): void {
  ComSlot.createEx(slot, { type, itemID: skill, itemValue: level })?.setNum(level);
  slot.setPage('c_lv', level > 0 ? 0 : 1);
  slot.setPage('c_active', look);
}

/** The same with the head of `owner` on it; 0 for a hero's own skill. */
export function showSkillOf(
  cell: SkillCell,
  owner: number,
  skill: number,
  level: number,
  look = Look.learned,
  type = ComSlot.SKILL,
): void {
  cell.setPage('c_fate', owner ? 1 : 0);
  cell.getChild('lod_tab').url = owner ? ResConfig.getHeroCircleHeadUrl(owner) : '';
  showSkill(cell.getChild('comSlot'), skill, level, look, type);
}

/** A tap on the cell tells what the skill does. */
export function explainSkill(cell: UiComponent, skill: number, level = 1): void {
  cell.offAll(explainSkill);
  cell.onClick(explainSkill, (event: PointerInfo) => ComSlot.ShowItemInfo(ComSlot.SKILL, skill, level, event));
}

/** The head that goes with a skill which a hero has from somebody else. */
export function lender(heroId: number, skill: number): number {
  const owner = skillOwner(skill);
  return owner === heroId ? 0 : owner;
}
