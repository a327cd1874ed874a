import { TemplateReader } from '../core/TemplateReader';
import { formatString } from '../player/propertyTexts';
import type { Level } from './LegionSkillLevelup';

const POINTS_TEXT = 601735;

/** What a skill does at a level: a skill for city wars, or a bonus such as "Attack +8%" for all heroes of the members. */
export function effectOf(level: Level | undefined): string {
  if (!level) return '';
  const { CBuff: warSkill, prop } = level;
  if (warSkill > 0) return TemplateReader.getTemplateById(TemplateReader.CBUFF, warSkill)?.Desc ?? '';
  const [bonus] = formatString(prop);
  if (!bonus) return '';
  // A bonus is a percentage or a number of points.
  const { typeName, proValue_B: percent, fixedValue: points } = bonus;
  const isPercentage = percent > 0 || !points;
  const value = isPercentage ? `${percent}%` : points + TemplateReader.getLanguageById(POINTS_TEXT);
  return `${typeName} +${value}`;
}
