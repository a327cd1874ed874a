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
  READY,
  UNFIT,
  BUSY,
  OTHER_QUALITY,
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
 * from the highest quality down. Both heroes of an exchange must have the same quality, `potential`.
 */
export function partnersOf({
  idx: skillPlace,
  strHero,
  potential,
  heroId,
}: {
  idx: number;
  strHero: string;
  potential: number;
  heroId: number;
}): Candidate[] {
  const otherHeroes = splitList(strHero)
    .map(Number)
    .filter((id) => id !== heroId && HeroLogic.getIsShowHero(id));
  const candidates = otherHeroes.map((id) => createCandidate(id, skillPlace, potential));
  const ready = candidates.filter(({ state }) => state === Partner.READY);
  const notReady = candidates.filter(({ state }) => state !== Partner.READY);
  // Among heroes of the same quality, the busy ones come last.
  notReady.sort((a, b) => b.potential - a.potential || Number(a.busy) - Number(b.busy));
  return [...ready, ...notReady];
}

/** Checks whether a hero, whom the player may not own, can exchange the skill with a hero of `neededQuality`. */
function createCandidate(id: number, skillPlace: number, neededQuality: number): Candidate {
  const hero = HeroData.getHeroAttributes(id) ?? undefined;
  const quality = hero?.potential ?? baseQuality(id);
  const hasLearnedSkill = !!hero && hero.FSkLv[skillPlace] > 0;
  const isBusy = hasLearnedSkill && !isFree(hero, skillPlace);
  const isUnlocked = hasLearnedSkill && placeOpen(hero, baseQuality(id), skillPlace);
  const stateOf = () => {
    if (quality !== neededQuality) return Partner.OTHER_QUALITY;
    if (!isUnlocked) return Partner.UNFIT;
    return isBusy ? Partner.BUSY : Partner.READY;
  };
  return { id, potential: quality, hero, state: stateOf(), busy: isBusy };
}
