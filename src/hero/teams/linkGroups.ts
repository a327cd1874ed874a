import type { HeroDataClass } from '../heroes/HeroDataClass';
import type { ConnectCombo } from '../../battle/view/connectCombos';

export type LinkedHero = Pick<HeroDataClass, 'id' | 'name' | 'country' | 'potential' | 'FSkId'>;

/** A skill of `heroA` that triggers a skill of `heroB`. Level 0 means that the hero has not learned the skill. */
export type Link = ConnectCombo<LinkedHero>;

export interface HeroLinks {
  hero: LinkedHero;
  partners: LinkedHero[];
  links: number;
}

/** Whether both heroes have learned the skills of the link. */
export const isActive = ({ slvA, slvB }: Link): boolean => slvA > 0 && slvB > 0;

/** Groups links by the triggering skill. Each triggered hero appears once, with his skill of the highest level. */
export function bySkill(links: readonly Link[]): Link[][] {
  const groups = new Map<number, Map<number, Link>>();
  for (const link of links) {
    const { skA: triggeringSkill, heroB: triggeredHero } = link;
    let linksByHero = groups.get(triggeringSkill.id);
    if (!linksByHero) groups.set(triggeringSkill.id, (linksByHero = new Map()));
    const bestLink = linksByHero.get(triggeredHero.id);
    if (!bestLink || link.slvB > bestLink.slvB) linksByHero.set(triggeredHero.id, link);
  }
  const bySkillId = [...groups].sort(([skillA], [skillB]) => skillA - skillB);
  return bySkillId.map(([, linksByHero]) => [...linksByHero.values()]);
}

/** Groups links by the hero whose skill triggers others. */
export function byHero(links: readonly Link[]): HeroLinks[] {
  const groups = new Map<number, HeroLinks>();
  for (const { heroA, heroB } of links) {
    let group = groups.get(heroA.id);
    if (!group) groups.set(heroA.id, (group = { hero: heroA, partners: [], links: 0 }));
    group.links++;
    group.partners.push(heroB);
  }
  return [...groups.values()];
}
