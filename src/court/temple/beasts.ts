import { ComFunConfig } from '../../core/ComFunConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';

export const beastRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSE, id);
export const starOf = (id: number): number => CharData.mount.mountStar[id] ?? 0;
export const skillIds = (beast: RowOf<'Horse'>): string[] => (beast.sk.split(':')[1] ?? '').split('|');

export function extraSkill(id: number, star: number) {
  const all = ComFunConfig.getHorseExtraskill(id) ?? [];
  return ComFunConfig.getSkillByStar(star, all) ?? all[0];
}
