import { ResConfig } from '../../../core/ResConfig';
import type { PointerInfo } from '../../../engine/Input';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import { ComSlot } from '../../../ui/widgets/ComSlot';

export type SkillCell = UiOf<'Hero3/skill_cell'> | UiOf<'Hero3/skill_choice'>;
export type SkillSlot = UiOf<'Common/skill_slot'>;

/** Page numbers of the UI controller "c_active", which shows whether a skill can be used and, if not, why. */
export enum Look {
  learned = 0,
  /** A slot without a skill. */
  empty = 1,
  locked = 2,
  notOwned = 3,
  ofJob = 4,
  later = 7,
  barred = 8,
}

/** Page numbers of the UI controller "c_lv": whether a slot shows the level of its skill. */
export enum LevelBadge {
  SHOWN,
  HIDDEN,
}

/** Page numbers of the UI controller "c_tpye": the kind of skill in a slot. */
export enum SlotKind {
  COMBAT = 0,
  TROOPS = 3,
}

/** Id of the hero to whom a skill originally belongs. Digits 4 to 7 of the skill's id name him. */
export function skillOwner(skill: number): number {
  return Number(String(skill).slice(3, 7));
}

/** Shows a skill with its level. Level 0 is not shown. */
export function showSkill(
  slot: SkillSlot,
  skill: number,
  level: number,
  look = Look.learned,
  type = ComSlot.SKILL,
): void {
  ComSlot.createEx(slot, { type, itemID: skill, itemValue: level })?.setNum(level);
  slot.setPage('c_lv', level > 0 ? LevelBadge.SHOWN : LevelBadge.HIDDEN);
  slot.setPage('c_active', look);
}

/** Argument `owner` of `showSkillOf` for a skill without a hero's portrait. */
export const NO_PORTRAIT = 0;

/** Shows a skill as `showSkill` does, with the portrait of the hero `owner` on the cell. */
export function showSkillOf(
  cell: SkillCell,
  owner: number,
  skill: number,
  level: number,
  look = Look.learned,
  type = ComSlot.SKILL,
): void {
  const hasPortrait = !!owner;
  cell.setPage('c_fate', hasPortrait);
  cell.getChild('lod_tab').url = hasPortrait ? ResConfig.getHeroCircleHeadUrl(owner) : '';
  showSkill(cell.getChild('comSlot'), skill, level, look, type);
}

/** Makes a tap on the cell show what the skill does. */
export function explainSkill(cell: UiComponent, skill: number, level = 1): void {
  cell.offAll(explainSkill);
  cell.onClick(explainSkill, (event: PointerInfo) => ComSlot.ShowItemInfo(ComSlot.SKILL, skill, level, event));
}

/** Id of the hero from whom `heroId` has borrowed a skill; 0 if the skill is his own. */
export function lenderOf(heroId: number, skill: number): number {
  const owner = skillOwner(skill);
  return owner === heroId ? 0 : owner;
}
