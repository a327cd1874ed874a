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
  free,
  exchanged,
  resting,
  needsStar,
  forSale,
  nobody,
  notLearned,
}

export interface ExchangePlace {
  state: Exchange;
  /** Ids of the heroes with whom the skill can be exchanged. */
  related: string[];
  partner: number;
  /** Seconds until the skill can be exchanged again. */
  restSeconds: number;
}

export function exchangePlace(hero: HeroDataClass, index: number): ExchangePlace {
  const [partner = 0, until = 0] = (hero.resonanceSks[index] ?? '').split(':').map((part) => Number(part) || 0);
  const quality = baseQuality(hero.id);
  const place = {
    related: related(hero.id, index),
    partner,
    restSeconds: Math.max(0, Math.ceil(until - TimeUtil.curStimeStamp)),
  };
  const stateOf = () => {
    if (!place.related.length) return Exchange.nobody;
    if (!(hero.FSkLv[index] > 0)) return Exchange.notLearned;
    if (!placeOpen(hero, quality, index))
      return quality < GameDataConfig.HERO_QUALITY_SSS ? Exchange.needsStar : Exchange.forSale;
    if (partner > 0) return Exchange.exchanged;
    return place.restSeconds ? Exchange.resting : Exchange.free;
  };
  return { ...place, state: stateOf() };
}

export function exchangeSetting(id: SettingId, index: number): string {
  return TemplateReader.getGameConfig(id).split(',')[index] ?? '';
}
