import { ComFunConfig } from '../../core/ComFunConfig';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { Marked } from '../../core/Marked';
import type { HeroDataClass } from './HeroDataClass';
import { baseQuality } from './heroSouls';
import { getHeroById, isBestFive } from './ownHeroes';
import { exchangePrice } from './rules';

type Id = number | string;

export const EXCHANGE_SEEN = 'HERO_SK_CHANGE_REDP';

/** Cost of a skill exchange between heroes of two qualities. Costs in the same item are added up. */
export function getSkChangeCost(qualityA: number, qualityB: number): string[] {
  const costs = [qualityA, qualityB].flatMap((quality) =>
    exchangePrice(TemplateReader.getGameConfig(Setting.EXCHANGE_PRICES), quality),
  );
  return ComFunConfig.combineAry(costs);
}

/** Whether the hero has a red dot for skill exchanges: he can exchange a skill, or the player can buy this option. */
export function getSkChangeRedp(hero: HeroDataClass): boolean {
  if (!hero.uid || !canHaveDot(hero.id)) return false;
  return hero.FSkLv.some((level, index) => {
    const isLearned = level > 0;
    return isLearned && isFree(hero, index) && canExchangeOrBuy(hero, index);
  });
}

/**
 * Whether the hero can exchange the skill at `index` now or, if such exchanges are locked, the player can buy them.
 * They are for sale only for heroes of the highest quality; other heroes need more stars.
 */
function canExchangeOrBuy(hero: HeroDataClass, index: number): boolean {
  const quality = baseQuality(hero.id);
  const isUnlocked = placeOpen(hero, quality, index);
  if (isUnlocked) return getCanChanged(hero.id, index, hero.potential);
  const isForSale = quality >= GameDataConfig.HERO_QUALITY_SSS;
  const hasPossiblePartners = related(hero.id, index).length > 0;
  return isForSale && hasPossiblePartners;
}

/**
 * Whether the hero `heroId` can now exchange the skill at `index` with one of the player's heroes of this `quality`.
 */
export function getCanChanged(heroId: Id, index: number, quality: number): boolean {
  if (!canHaveDot(heroId)) return false;
  const ownQuality = baseQuality(heroId);
  return related(heroId, index).some((id) => {
    const partner = getHeroById(id);
    const hasSkill = !!partner && partner.potential === quality && partner.FSkLv[index] > 0;
    return hasSkill && isFree(partner, index) && placeOpen(partner, ownQuality, index);
  });
}

/** Whether red dots for skill exchanges can appear. A look at the page of exchanges removes them for the day. */
function canHaveDot(heroId: Id): boolean {
  const seen = Number(ComFunConfig.LoadLocalUserData(EXCHANGE_SEEN)) || 0;
  return isBestFive(heroId) && isOpen(FunctionManageIdx.HERO_CHANGE_SK) && !(seen > 0 && TimeUtil.isToday(seen));
}

/**
 * Whether the skill can be exchanged: it is not in an exchange now, and the waiting time after the last one is over.
 */
export function isFree(hero: HeroDataClass, index: number): boolean {
  const [partner, until] = (hero.resonanceSks[index] ?? '').split(':').map(Number);
  return !(partner > 0) && !(until > TimeUtil.curStimeStamp);
}

/**
 * Whether exchanges of the skill at `index` are unlocked. The hero needs enough stars. For the highest quality, the
 * player must have bought the exchange of this skill, once for all heroes.
 */
export function placeOpen(hero: HeroDataClass, quality: number, index: number): boolean {
  if (quality >= GameDataConfig.HERO_QUALITY_SSS)
    return CharData.checkComRwdSign(`resonance3sSk${index + 1}`, Marked.EVER);
  return hero.star >= Number(TemplateReader.getGameConfig(Setting.EXCHANGE_STARS).split(',')[index]);
}

/** Ids of the heroes with whom the hero can exchange the skill at `index`. The table has "hero,hero|0|…". */
export function related(heroId: Id, index: number): string[] {
  const partnersBySkill = TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.relationHeros ?? '';
  const partners = partnersBySkill.split('|')[index] ?? '';
  return partners.split(',').filter((id) => Number(id) > 0);
}
