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
}

/**
 * The heroes who are related to `heroId` by the skill at the position `idx`: first those who can exchange it with him
 * now, then the others from the highest quality down. `potential`: his quality, which his partner must have too.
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
  // Busy heroes come last among those of the same quality.
  const busyness = ({ hero }: Candidate) => Number(isBusy(hero, skillPlace));
  notReady.sort((a, b) => b.potential - a.potential || busyness(a) - busyness(b));
  return [...ready, ...notReady];
}

const hasLearned = (hero: HeroDataClass | undefined, skillPlace: number): hero is HeroDataClass =>
  !!hero && hero.FSkLv[skillPlace] > 0;

/** Whether the hero has exchanged this skill already, or must wait after an exchange. */
const isBusy = (hero: HeroDataClass | undefined, skillPlace: number): boolean =>
  hasLearned(hero, skillPlace) && !isFree(hero, skillPlace);

/** Checks whether a hero, whom the player may not own, can exchange the skill with a hero of `neededQuality`. */
function createCandidate(id: number, skillPlace: number, neededQuality: number): Candidate {
  const hero = HeroData.getHeroAttributes(id) ?? undefined;
  const quality = hero?.potential ?? baseQuality(id);
  const stateOf = () => {
    if (quality !== neededQuality) return Partner.OTHER_QUALITY;
    const isUnlocked = hasLearned(hero, skillPlace) && placeOpen(hero, baseQuality(id), skillPlace);
    if (!isUnlocked) return Partner.UNFIT;
    return isBusy(hero, skillPlace) ? Partner.BUSY : Partner.READY;
  };
  return { id, potential: quality, hero, state: stateOf() };
}
