import { canPay, hasSilverFor } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import {
  baseQuality,
  getHeroSoulNum,
  getHeroUseSoul,
  getNeedSoulNum,
  ownSouls,
  type StarRow,
  starRow,
} from './heroSouls';
import { getAllUnionCanUp, isUnionRedP } from './heroUnions';
import { getHeroById, isBestFive } from './ownHeroes';
import { LAST_AWAKENING_STEP } from './rules';

type Id = number | string;

/**
 * Up to this level of the player, the red dot for stars also counts souls that can be used for all heroes of a quality.
 */
const NEWCOMER_MAX_LEVEL = 60;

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

export function getCanJXUP(hero: HeroDataClass): boolean {
  const { HERO_WITHOUT_UPSKILL, HERO_STAR } = GameDataConfig;
  if (
    hero.star < HERO_WITHOUT_UPSKILL ||
    hero.star >= SysGameConfig.HERO_MAX_STAR ||
    !isOpen(FunctionManageIdx.HERO_ASCEND_STAR)
  )
    return false;
  if (hero.wakeSite === 100 * hero.star + LAST_AWAKENING_STEP)
    return canStarUp(hero, hero.potential, ownSouls(hero.id));
  const site = hero.wakeSite || 100 * hero.star + 1;
  const next = site % 10 === LAST_AWAKENING_STEP ? 100 * Math.min(hero.star, HERO_STAR - 1) + 1 : site + 1;
  return canPay(TemplateReader.getTemplateById(TemplateReader.HERO_WAKE, next)?.cost, 1);
}

export function getJXBool(hero: HeroDataClass): boolean {
  return hero.star < GameDataConfig.HERO_STAR && isShowJXRed(hero) && getCanJXUP(hero);
}

export function isShowJXRed(hero: HeroDataClass): boolean {
  return isBestFive(hero.id);
}

/**
 * What the player can do for a hero now, as the visit panel shows it: 1 activate him, 2 raise his star, 3 nothing, 4
 * raise a union (upgrade line).
 */
export function getHeroLocaStates(heroId: Id): 1 | 2 | 3 | 4 {
  const hero = getHeroById(heroId);
  if (!hero) {
    return TemplateReader.getTemplateById(TemplateReader.HERO, heroId) && ownSouls(heroId) >= getNeedSoulNum(heroId)
      ? 1
      : 3;
  }
  if (hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL) {
    return !getAllUnionCanUp(hero) && isOpen(FunctionManageIdx.HERO_UNION) && isUnionRedP(hero) ? 4 : 3;
  }
  const row = starRow(hero.star + 1);
  const cost = starCost(row, hero.potential);
  return cost && ownSouls(heroId) >= getHeroSoulNum(hero, row) && hasSilverFor(cost) ? 2 : 3;
}

function starCost(row: StarRow | undefined, quality: number): string {
  return String((row as Record<string, unknown> | undefined)?.[`cost${quality}`] ?? '');
}

/** From star `HERO_WITHOUT_UPSKILL` on, a star also costs an item. */
function canStarUp(hero: HeroDataClass, quality: number, souls: number): boolean {
  const row = starRow(hero.star + 1);
  return (
    hero.star < GameDataConfig.HERO_STAR &&
    !!row &&
    souls >= getHeroSoulNum(hero, row) &&
    canPay(starCost(row, quality), hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL ? 2 : 1)
  );
}
