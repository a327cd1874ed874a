import { readProps } from '../../../core/readProps';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiLabel } from '../../../engine/ui/UiLabel';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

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

/** Tells what a site gives this hero, with what strengthens him already. */
export function talentGains(hero: HeroDataClass): (site: number) => Record<string, number> {
  const factors = HeroData.getHeroFightingDetaAttr(hero.id);
  return (site) => {
    const props = readProps(TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, site)?.prop);
    return Object.fromEntries(
      props.map(({ key, flat }) => [
        key,
        Math.floor(flat * (factors[`${key}Per`] ?? 1) * HeroData.getDifAddAtrbutte(key, hero)),
      ]),
    );
  };
}

/** What all his sites give together; those with a skill give no attribute. */
export function talentSums(hero: HeroDataClass): Record<string, number> {
  const skills = talentToObject(hero.talentSkill);
  const gainOf = talentGains(hero);
  const sums: Record<string, number> = {};
  for (let site = 1; site <= hero.talentSite; site++)
    for (const [key, gain] of skills.has(site) ? [] : Object.entries(gainOf(site))) sums[key] = (sums[key] ?? 0) + gain;
  return sums;
}
