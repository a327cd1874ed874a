import { TemplateReader } from '../core/TemplateReader';

export function skillName(skill: number): string {
  return String(TemplateReader.getTemplateById(TemplateReader.SKILL, skill)?.name ?? '');
}
