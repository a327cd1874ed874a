import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';

/** The souls that a player receives instead of a hero or troop type that he already has: item and count. */
export function soulsOf(kind: number, id: number, count: number): { itemID: number; itemValue: number } {
  // For this kind, the reward is one hero, and `count` is his star.
  const isHeroWithStar = kind === GameDataConfig.COST_TYPE_HERO_STAR;
  const isHero = GameDataConfig.formatCostType(kind) === GameDataConfig.COST_TYPE_HERO;
  const unit = TemplateReader.getTemplateById(isHero ? TemplateReader.HERO : TemplateReader.ARMY, id) as
    | { star?: number; initStar?: number; potential: number; quality?: number; needSoul: number }
    | undefined;
  if (!unit) return { itemID: 0, itemValue: 0 };
  const unitCount = isHeroWithStar ? 1 : count;
  const star = isHeroWithStar ? count : Number(isHero ? unit.star : unit.initStar);
  const starRow = TemplateReader.getTemplateById(isHero ? TemplateReader.HEROSTAR : TemplateReader.ARMYSTAR, star);
  const quality = Number(isHero ? unit.potential : unit.quality);
  // `backNum` contains the souls for each quality, beginning with `AANDH_DEFUALT`.
  const soulsPerUnit = Number((starRow?.backNum ?? '').split(',')[quality - GameDataConfig.AANDH_DEFUALT]) || 0;
  return { itemID: unit.needSoul, itemValue: soulsPerUnit * unitCount };
}
