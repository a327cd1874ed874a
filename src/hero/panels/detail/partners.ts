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
  const candidates = splitList(strHero)
    .map(Number)
    .filter((id) => id !== heroId && HeroLogic.getIsShowHero(id))
    .map((id) => {
      const hero = HeroData.getHeroAttributes(id) ?? undefined;
      const quality = hero?.potential ?? baseQuality(id);
      const hasLearnedSkill = !!hero && hero.FSkLv[skillPlace] > 0;
      const busy = hasLearnedSkill && !isFree(hero, skillPlace);
      const isUnlocked = hasLearnedSkill && placeOpen(hero, baseQuality(id), skillPlace);
      const stateOf = () => {
        if (quality !== potential) return Partner.OTHER_QUALITY;
        if (!isUnlocked) return Partner.UNFIT;
        return busy ? Partner.BUSY : Partner.READY;
      };
      return { id, potential: quality, hero, state: stateOf(), busy };
    });
  const isReady = ({ state }: Candidate) => state === Partner.READY;
  const notReady = candidates
    .filter((candidate) => !isReady(candidate))
    .sort((a, b) => b.potential - a.potential || Number(a.busy) - Number(b.busy));
  return [...candidates.filter(isReady), ...notReady];
}
