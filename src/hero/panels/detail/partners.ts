import { splitList } from '../../../core/splitList';
import { isFree, placeOpen } from '../../heroes/skillExchange';
import { baseQuality } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';

/**
 * Whether a hero can exchange a skill, and if not, why. The values are also the page numbers of the UI controller that
 * shows the reason.
 */
export enum Partner {
  ready,
  unfit,
  busy,
  otherQuality,
}

export interface Candidate {
  id: number;
  potential: number;
  hero: HeroDataClass | undefined;
  state: Partner;
  /** Whether the hero has exchanged this skill already, or must wait after an exchange. */
  busy: boolean;
}

/**
 * Heroes with whom the skill at the position `idx` can be exchanged: first those who can do so now, then the others
 * from the highest quality down.
 */
export function partnersOf({
  idx,
  strHero,
  potential,
  heroId,
}: {
  idx: number;
  strHero: string;
  potential: number;
  heroId: number;
}): Candidate[] {
  const candidates = splitList(strHero)
    .map(Number)
    .filter((id) => id !== heroId && HeroLogic.getIsShowHero(id))
    .map((id) => {
      const hero = HeroData.getHeroAttributes(id) ?? undefined;
      const quality = hero?.potential ?? baseQuality(id);
      const learned = !!hero && hero.FSkLv[idx] > 0;
      const busy = learned && !isFree(hero, idx);
      const fits = learned && placeOpen(hero, baseQuality(id), idx);
      const state =
        quality !== potential ? Partner.otherQuality : !fits ? Partner.unfit : busy ? Partner.busy : Partner.ready;
      return { id, potential: quality, hero, state, busy };
    });
  const notReady = candidates
    .filter(({ state }) => state !== Partner.ready)
    .sort((a, b) => b.potential - a.potential || Number(a.busy) - Number(b.busy));
  return [...candidates.filter(({ state }) => state === Partner.ready), ...notReady];
}
