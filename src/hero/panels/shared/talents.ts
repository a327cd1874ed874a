import { readProps } from '../../../core/readProps';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiLabel } from '../../../engine/ui/UiLabel';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** Number of talent sites (talents that a hero activates one after the other) on a page. */
export const SITES_PER_PAGE = 9;

/**
 * Parses "site:kind:skill,…" into skill ids by site. These sites give a level of the talent skill instead of an
 * attribute.
 */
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

/** Shows the tag with the kind of a skill. The tag is hidden if the skill has none. */
export function showTag(tag: UiLabel, skill: number | undefined): void {
  const kind = HeroData.getTipName(splitList(skillRow(skill)?.tips)[0] ?? 0);
  tag.title = kind;
  tag.visible = !!kind;
}

/**
 * Returns a function that calculates what one talent site adds to the attributes of this hero. His percentage bonuses,
 * from his own upgrades and from other sources, raise the values of the table.
 */
export function talentGains(hero: HeroDataClass): (site: number) => Record<string, number> {
  const upgrades = HeroData.getHeroFightingDetaAttr(hero.id);
  return (site) => {
    const props = readProps(TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, site)?.prop);
    const gains = props.map(({ key, flat }) => {
      const factorOfUpgrades = upgrades[`${key}Per`] ?? 1;
      const factorOfOthers = HeroData.getDifAddAtrbutte(key, hero);
      return [key, Math.floor(flat * factorOfUpgrades * factorOfOthers)];
    });
    return Object.fromEntries(gains);
  };
}

/** Sum of the attributes of all sites that the hero has activated. Sites with a skill give no attribute. */
export function talentSums(hero: HeroDataClass): Record<string, number> {
  const skills = talentToObject(hero.talentSkill);
  const gainOf = talentGains(hero);
  const sums: Record<string, number> = {};
  for (let site = 1; site <= hero.talentSite; site++)
    for (const [key, gain] of skills.has(site) ? [] : Object.entries(gainOf(site))) sums[key] = (sums[key] ?? 0) + gain;
  return sums;
}
