import type { ConnectCombo } from '../../battle/view/BattleViewLogic';
import type { HeroDataClass } from '../heroes/HeroDataClass';

export type LinkedHero = Pick<HeroDataClass, 'id' | 'name' | 'country' | 'potential' | 'FSkId'>;

/** A skill of one hero that sets off a skill of another; a level of 0 is not learned yet. */
export type Link = ConnectCombo<LinkedHero>;

export interface HeroLinks {
  hero: LinkedHero;
  partners: LinkedHero[];
  links: number;
}

export const isActive = ({ slvA, slvB }: Link): boolean => slvA > 0 && slvB > 0;

/** Per skill that sets others off, by its id: one link for each partner, that with his best skill. */
export function bySkill(links: readonly Link[]): Link[][] {
  const groups = new Map<number, Map<number, Link>>();
  for (const link of links) {
    let partners = groups.get(link.skA.id);
    if (!partners) groups.set(link.skA.id, (partners = new Map()));
    const known = partners.get(link.heroB.id);
    if (!known || link.slvB > known.slvB) partners.set(link.heroB.id, link);
  }
  return [...groups].sort(([a], [b]) => a - b).map(([, partners]) => [...partners.values()]);
}

/** Per hero who sets others off: his partners, and how many links there are. */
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
