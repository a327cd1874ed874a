import { canPay } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { baseQuality } from './heroSouls';
import { qualityStar } from './rules';

/** When the quality page last showed each hero. */
export const qualitySeen = new Map<string, number>();

/** What a book teaches: a number, or the last field of "type:id:number". */
export function experienceIn(book: number): number {
  return Number(TemplateReader.getTemplateById(TemplateReader.ITEM, book)?.data.split(':').at(-1) ?? 0);
}

/** Experience in the books that the player holds; heroes and troops read the same ones. */
export function bookExperience(): number {
  return SysGameConfig.LV_UP_ITEM_ID.reduce((sum, book) => sum + CharData.getResValue(book) * experienceIn(book), 0);
}

export function getIsUpLevel(hero: HeroDataClass): boolean {
  if (hero.lv >= CharData.lv) return false;
  const next = TemplateReader.getTemplateById(TemplateReader.HEROLV, Math.min(hero.lv + 1, SysGameConfig.HERO_LV_MAX));
  return !!next && bookExperience() >= next.exp - hero.exp;
}

export function isQualityLevelUp(hero: HeroDataClass): boolean {
  if (!hero.uid || !isOpen(FunctionManageIdx.HERO_QUALITYID) || hero.potential >= GameDataConfig.HERO_QUALITY_SSS)
    return false;
  const star = qualityStar(TemplateReader.getGameConfig(Setting.QUALITY_STARS), hero.potential);
  const costs = (TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.qualityupcost ?? '').split('|');
  return hero.star >= star && canPay(costs[hero.potential - baseQuality(hero.id)]);
}

/** Until the page was opened on this game day. */
export function isShowQualityRedDot(hero: HeroDataClass): boolean {
  return isQualityLevelUp(hero) && CharData.isDayReset(qualitySeen.get(String(hero.id)) ?? 0);
}
