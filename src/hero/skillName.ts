/*
 * Looks up a skill's template by id for its name; a missing template or name gives an empty text.
 */
import { TemplateReader } from '../core/TemplateReader';

export function skillName(skill: number): string {
  return TemplateReader.getTemplateById(TemplateReader.SKILL, skill)?.name ?? '';
}
