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

/** Time when the quality page last showed a hero, by hero id. */
export const qualitySeen = new Map<string, number>();

/** Experience that a book gives. Its `data` is the number or "type:id:number". */
export function experienceIn(book: number): number {
  return Number(TemplateReader.getTemplateById(TemplateReader.ITEM, book)?.data.split(':').at(-1) ?? 0);
}

/** Experience in all books that the player has. Heroes and troops use the same books. */
export function bookExperience(): number {
  return SysGameConfig.LV_UP_ITEM_ID.reduce((sum, book) => sum + CharData.getResValue(book) * experienceIn(book), 0);
}

/** Whether the player has enough experience books for the hero's next level. */
export function getIsUpLevel(hero: HeroDataClass): boolean {
  if (hero.lv >= CharData.lv) return false;
  const next = TemplateReader.getTemplateById(TemplateReader.HEROLV, Math.min(hero.lv + 1, SysGameConfig.HERO_LV_MAX));
  return !!next && bookExperience() >= next.exp - hero.exp;
}

/** Whether the player can raise the hero's quality now: the hero has enough stars, and the player can pay. */
export function isQualityLevelUp(hero: HeroDataClass): boolean {
  const isHighestQuality = hero.potential >= GameDataConfig.HERO_QUALITY_SSS;
  if (!hero.uid || !isOpen(FunctionManageIdx.HERO_QUALITYID) || isHighestQuality) return false;
  const neededStars = qualityStar(TemplateReader.getGameConfig(Setting.QUALITY_STARS), hero.potential);
  // The first cost is for the step above the quality that the hero had at first.
  const costs = (TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.qualityupcost ?? '').split('|');
  return hero.star >= neededStars && canPay(costs[hero.potential - baseQuality(hero.id)]);
}

/** Whether the quality can rise and its page was not opened yet on this game day. */
export function isShowQualityRedDot(hero: HeroDataClass): boolean {
  return isQualityLevelUp(hero) && CharData.isDayReset(qualitySeen.get(String(hero.id)) ?? 0);
}
