import type { SettingId } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import { TimeUtil } from '../../../core/TimeUtil';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { placeOpen, related } from '../../heroes/skillExchange';
import { baseQuality } from '../../heroes/heroSouls';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/**
 * Whether a hero's skill can be exchanged, and if not, why. The values are also the page numbers of the UI controller
 * that shows the reason.
 */
export enum Exchange {
  FREE,
  EXCHANGED,
  RESTING,
  NEEDS_STAR,
  FOR_SALE,
  NOBODY,
  NOT_LEARNED,
}

export interface ExchangePlace {
  state: Exchange;
  /** Ids of the heroes with whom the skill can be exchanged. */
  related: string[];
  partner: number;
  /** Seconds until the skill can be exchanged again. */
  restSeconds: number;
}

/** Whether a hero can exchange his skill at the position `index` now, and with which heroes. */
export function exchangePlace(hero: HeroDataClass, index: number): ExchangePlace {
  // "hero of the present exchange:end of the time to wait after an exchange"
  const [partner = 0, waitEnd = 0] = (hero.resonanceSks[index] ?? '').split(':').map((part) => Number(part) || 0);
  const restSeconds = Math.max(0, Math.ceil(waitEnd - TimeUtil.curStimeStamp));
  const exchange = { related: related(hero.id, index), partner, restSeconds };
  return { ...exchange, state: exchangeState(hero, index, exchange) };
}

/** Whether the hero can exchange the skill now or, if not, the first reason that prevents it. */
function exchangeState(
  hero: HeroDataClass,
  index: number,
  { related: possiblePartners, partner, restSeconds }: Omit<ExchangePlace, 'state'>,
): Exchange {
  if (!possiblePartners.length) return Exchange.NOBODY;
  const lock = whyLocked(hero, index);
  if (lock !== undefined) return lock;
  if (partner > 0) return Exchange.EXCHANGED;
  return restSeconds ? Exchange.RESTING : Exchange.FREE;
}

/** Why a hero cannot exchange this skill yet; undefined if he can. */
function whyLocked(hero: HeroDataClass, index: number): Exchange | undefined {
  const hasLearnedSkill = hero.FSkLv[index] > 0;
  if (!hasLearnedSkill) return Exchange.NOT_LEARNED;
  const quality = baseQuality(hero.id);
  if (placeOpen(hero, quality, index)) return undefined;
  // Stars unlock the exchange. Only for heroes of the highest quality the player buys it.
  return quality >= GameDataConfig.HERO_QUALITY_SSS ? Exchange.FOR_SALE : Exchange.NEEDS_STAR;
}

/** Reads the value for one skill from a setting that lists a value for each skill. */
export function exchangeSetting(id: SettingId, index: number): string {
  return TemplateReader.getGameConfig(id).split(',')[index] ?? '';
}
