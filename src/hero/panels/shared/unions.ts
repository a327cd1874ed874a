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

/** Adds up the attributes in `texts` and lists one row for each attribute. */
export function showEffects(list: UiList, texts: readonly unknown[]): void {
  const sums: Record<string, ParsedAttribute> = {};
  for (const text of texts.flatMap((list) => splitList(list)))
    EquipData.inst.updateProp(EquipData.StringParAttributes(text), sums);
  const effects = Object.values(sums);
  list.itemRenderer = (index: number, row: UiOf<'Hero3/union_effect'>) => {
    const { prop, type, Per, base } = effects[index];
    row.getChild('text_prop').text = `${propName(prop, type)}:`;
    row.getChild('text_num').text = (base ? `+${base}` : '') + (Per ? `+${Math.round(Per * 1e4) / 100}%` : '');
  };
  list.numItems = effects.length;
}

/** Lists the skills of a union line, one for each level. */
export function showUnionSkills(list: UiList, line: HeroUnionTrack): void {
  const rows = TemplateReader.getTemplateByTextField(TemplateReader.HERO_UNION, 'type', line.type);
  const skills = [...new Set(rows.map((row) => row.skill))]
    .map((skill, level) => ({ skill, level }))
    .filter(({ skill }) => skill);
  const current = Number(unionRow(line)?.skill);
  list.itemRenderer = (index: number, row: UiOf<'Hero3/union_skill'>) => {
    const { skill, level } = skills[index];
    row.getChild('text_skill').text = skillDesc(skill);
    row.setPage('c_state', skill === current);
    row.getChild('com_star').setPage('c_star', Math.min(level, MOST_STARS));
  };
  list.numItems = skills.length;
  const at = skills.findIndex(({ skill }) => skill === current);
  if (at >= 0) list.scrollToView(at, false, true);
}
