import { propName } from '../../../core/attr';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { EquipData } from '../../../items/EquipData';
import type { ParsedAttribute } from '../../../items/equipTexts';
import type { HeroUnionTrack } from '../../heroes/HeroDataClass';
import { unionRow } from '../../heroes/heroUnions';
import { skillDesc } from './fates';

export const LAST_STEP = 10;
const NAMES_TEXT = 208003;
const MOST_STARS = 10;

export function unionName(type: number): string {
  return TemplateReader.getLanguageById((NAMES_TEXT + type - 1) as TextId);
}

/** Adds up the attributes in `texts` and lists one row for each attribute, such as "Attack: +20+5%". */
export function showEffects(list: UiList, texts: readonly unknown[]): void {
  const sums: Record<string, ParsedAttribute> = {};
  for (const text of texts.flatMap((list) => splitList(list)))
    EquipData.inst.updateProp(EquipData.StringParAttributes(text), sums);
  const effects = Object.values(sums);
  list.itemRenderer = (index: number, row: UiOf<'Hero3/union_effect'>) => {
    const { prop, type, Per: share, base: fixedValue } = effects[index];
    const percent = Math.round(share * 1e4) / 100;
    row.getChild('text_prop').text = `${propName(prop, type)}:`;
    row.getChild('text_num').text = (fixedValue ? `+${fixedValue}` : '') + (share ? `+${percent}%` : '');
  };
  list.numItems = effects.length;
}

/** The skills of a union, each with the level that gives it. Levels without a skill are left out. */
function skillsOfLevels(unionType: number) {
  const steps = TemplateReader.getTemplateByTextField(TemplateReader.HERO_UNION, 'type', unionType);
  // All steps of a level have the same skill, so the skills without repetitions are those of the levels.
  const skillByLevel = [...new Set(steps.map((step) => step.skill))];
  return skillByLevel.map((skill, level) => ({ skill, level })).filter(({ skill }) => skill);
}

/**
 * Lists the skills of a hero's union (upgrade line), one for each level that has a skill, and scrolls to the one that
 * he has now.
 */
export function showUnionSkills(list: UiList, union: HeroUnionTrack): void {
  const skills = skillsOfLevels(union.type);
  const currentSkill = Number(unionRow(union)?.skill);
  list.itemRenderer = (index: number, row: UiOf<'Hero3/union_skill'>) => {
    const { skill, level } = skills[index];
    row.getChild('text_skill').text = skillDesc(skill);
    row.setPage('c_state', skill === currentSkill);
    row.getChild('com_star').setPage('c_star', Math.min(level, MOST_STARS));
  };
  list.numItems = skills.length;
  const currentIndex = skills.findIndex(({ skill }) => skill === currentSkill);
  if (currentIndex >= 0) list.scrollToView(currentIndex, false, true);
}
