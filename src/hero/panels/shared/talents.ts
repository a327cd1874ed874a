import { readProps } from '../../../core/readProps';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiLabel } from '../../../engine/ui/UiLabel';
import { HeroData } from '../../heroes/HeroData';

/** Sites that a page shows. */
export const SITES = 9;

/** Sites that hold a level of the talent skill instead of an attribute, with its id: "site:kind:skill,…". */
export function talentToObject(text: string): Map<number, number> {
  return new Map(
    splitList(text).map((entry) => {
      const [site, , skill] = entry.split(':').map(Number);
      return [site, skill];
    }),
  );
}

export function skillRow(id: number | string | undefined) {
  return id === undefined ? undefined : TemplateReader.getTemplateById(TemplateReader.SKILL, id);
}

/** The tag of a skill's kind. Not every skill has one. */
export function showTag(tag: UiLabel, skill: number | undefined): void {
  const name = HeroData.getTipName(splitList(skillRow(skill)?.tips)[0] ?? 0);
  tag.title = name;
  tag.visible = !!name;
}

/** What sites up to this one give, by attribute; those with a skill give none. */
export function talentSums(talentSkill: string, site: number): Record<string, number> {
  const skills = talentToObject(talentSkill);
  const sums: Record<string, number> = {};
  for (let at = 1; at <= site; at++) {
    if (skills.has(at)) continue;
    for (const { key, flat } of readProps(TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, at)?.prop))
      sums[key] = (sums[key] ?? 0) + flat;
  }
  return sums;
}
