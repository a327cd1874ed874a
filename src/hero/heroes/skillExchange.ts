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

export function getSkChangeRedp(hero: HeroDataClass): boolean {
  if (!hero.uid || !exchangeDue(hero.id)) return false;
  const quality = baseQuality(hero.id);
  return hero.FSkLv.some((level, i) => {
    if (level <= 0 || !isFree(hero, i)) return false;
    return placeOpen(hero, quality, i)
      ? getCanChanged(hero.id, i, hero.potential)
      : quality >= GameDataConfig.HERO_QUALITY_SSS && related(hero.id, i).length > 0;
  });
}

/**
 * Whether the hero `heroId` can now exchange the skill at `index` with one of the player's heroes of this `quality`.
 */
export function getCanChanged(heroId: Id, index: number, quality: number): boolean {
  if (!exchangeDue(heroId)) return false;
  const asked = baseQuality(heroId);
  return related(heroId, index).some((id) => {
    const partner = getHeroById(id);
    return (
      !!partner &&
      partner.potential === quality &&
      partner.FSkLv[index] > 0 &&
      isFree(partner, index) &&
      placeOpen(partner, asked, index)
    );
  });
}

function exchangeDue(heroId: Id): boolean {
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

export function related(heroId: Id, index: number): string[] {
  const group =
    (TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.relationHeros ?? '').split('|')[index] ?? '';
  return group.split(',').filter((id) => Number(id) > 0);
}
