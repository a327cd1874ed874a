import { splitList } from '../../../core/splitList';
import { isFree, placeOpen } from '../../heroes/skillExchange';
import { baseQuality } from '../../heroes/heroSouls';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';

/** Whether a hero can exchange a skill; the pages of the popup. */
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
  /** He has exchanged this skill already, or rests from it. */
  busy: boolean;
}

/** Heroes who may lend the skill of a place: those who can do it now, then the others from the highest quality down. */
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
  const all = splitList(strHero)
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
  const others = all
    .filter(({ state }) => state !== Partner.ready)
    .sort((a, b) => b.potential - a.potential || Number(a.busy) - Number(b.busy));
  return [...all.filter(({ state }) => state === Partner.ready), ...others];
}
