import { canPay, hasSilverFor } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { baseQuality, getHeroSoulNum, getHeroUseSoul, getNeedSoulNum, ownSouls, starRow } from './heroSouls';
import { getAllUnionCanUp, isUnionRedP } from './heroUnions';
import { getHeroById, isBestFive } from './ownHeroes';
import { LAST_AWAKENING_STEP } from './rules';
import { SoulUse } from './SoulUse';
import { columnText } from '../../core/columnText';

type Id = number | string;

/**
 * Up to this level of the player, the red dot for stars also counts souls that can be used for all heroes of a quality.
 */
const NEWCOMER_MAX_LEVEL = 60;

/** Whether the hero has a red dot for a new star. */
export function getCanStarUP(hero: HeroDataClass): boolean {
  if (CharData.lv <= NEWCOMER_MAX_LEVEL && isBestFive(hero.id)) return isStarUp(hero);
  return isOpen(FunctionManageIdx.HERO_ASCEND_STAR) && canStarUp(hero, baseQuality(hero.id), ownSouls(hero.id));
}

/** Whether the hero can gain a star with his own souls and those for all heroes of his quality. */
export function isStarUp(hero: HeroDataClass): boolean {
  const quality = baseQuality(hero.id);
  const souls = ownSouls(hero.id) + CharData.getResValue(getHeroUseSoul(quality));
  return isOpen(FunctionManageIdx.HERO_ASCEND_STAR) && canStarUp(hero, quality, souls);
}

/**
 * Whether the player can continue the hero's awakening now. From star `HERO_WITHOUT_UPSKILL` on, each further star
 * needs nine awakening steps first.
 */
export function getCanJXUP(hero: HeroDataClass): boolean {
  const isAwakening = hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL && hero.star < SysGameConfig.HERO_MAX_STAR;
  if (!isAwakening || !isOpen(FunctionManageIdx.HERO_ASCEND_STAR)) return false;
  // Steps have the ids 100 × star + 1 to 9.
  const hasAllSteps = hero.wakeSite === 100 * hero.star + LAST_AWAKENING_STEP;
  if (hasAllSteps) return canStarUp(hero, hero.potential, ownSouls(hero.id));
  return canPay(TemplateReader.getTemplateById(TemplateReader.HERO_WAKE, nextAwakeningStep(hero))?.cost, 1);
}

/** Id of the hero's next awakening step. The steps of a star have the ids 100 × star + 1 to 9. */
function nextAwakeningStep({ star, wakeSite }: HeroDataClass): number {
  // A hero who has no step yet counts as if he had the first one.
  const reachedStep = wakeSite || 100 * star + 1;
  const isLastOfPreviousStar = reachedStep % 10 === LAST_AWAKENING_STEP;
  if (!isLastOfPreviousStar) return reachedStep + 1;
  const highestStarWithSteps = GameDataConfig.HERO_STAR - 1;
  return 100 * Math.min(star, highestStarWithSteps) + 1;
}

/** Whether the hero has a red dot for his awakening. */
export function getJXBool(hero: HeroDataClass): boolean {
  return hero.star < GameDataConfig.HERO_STAR && isShowJXRed(hero) && getCanJXUP(hero);
}

export function isShowJXRed(hero: HeroDataClass): boolean {
  return isBestFive(hero.id);
}

/**
 * What the player can use the hero's souls for now: to activate him, to raise his star, or from star
 * `HERO_WITHOUT_UPSKILL` on to raise one of his unions (upgrade lines).
 */
export function getHeroLocaStates(heroId: Id): SoulUse {
  const hero = getHeroById(heroId);
  if (!hero) return canActivate(heroId) ? SoulUse.ACTIVATE : SoulUse.NOTHING;
  const usesSoulsForUnions = hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  if (usesSoulsForUnions) return canRaiseUnion(hero) ? SoulUse.RAISE_UNION : SoulUse.NOTHING;
  return canRaiseStar(hero) ? SoulUse.RAISE_STAR : SoulUse.NOTHING;
}

function canActivate(heroId: Id): boolean {
  const isHero = !!TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  return isHero && ownSouls(heroId) >= getNeedSoulNum(heroId);
}

function canRaiseUnion(hero: HeroDataClass): boolean {
  const areUnionsComplete = getAllUnionCanUp(hero);
  return !areUnionsComplete && isOpen(FunctionManageIdx.HERO_UNION) && isUnionRedP(hero);
}

/** Whether the player can pay for the hero's next star, which costs souls and silver. */
function canRaiseStar(hero: HeroDataClass): boolean {
  const nextStar = starRow(hero.star + 1);
  const cost = columnText(nextStar, `cost${hero.potential}`);
  return !!cost && ownSouls(hero.id) >= getHeroSoulNum(hero, nextStar) && hasSilverFor(cost);
}

/** Whether the player can pay for the hero's next star if he has this number of souls. */
function canStarUp(hero: HeroDataClass, quality: number, souls: number): boolean {
  const nextStar = starRow(hero.star + 1);
  const isHighestStar = hero.star >= GameDataConfig.HERO_STAR;
  if (isHighestStar || !nextStar || souls < getHeroSoulNum(hero, nextStar)) return false;
  // The first stars cost silver, the later ones also an item.
  const costsItem = hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  return canPay(columnText(nextStar, `cost${quality}`), costsItem ? 2 : 1);
}
