import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';

/** The souls that a player receives instead of a hero or troop type that he already has: item and count. */
export function soulsOf(kind: number, id: number, count: number): { itemID: number; itemValue: number } {
  const withStar = kind === GameDataConfig.COST_TYPE_HERO_STAR;
  const hero = GameDataConfig.formatCostType(kind) === GameDataConfig.COST_TYPE_HERO;
  const row = TemplateReader.getTemplateById(hero ? TemplateReader.HERO : TemplateReader.ARMY, id) as
    | { star?: number; initStar?: number; potential: number; quality?: number; needSoul: number }
    | undefined;
  if (!row) return { itemID: 0, itemValue: 0 };
  const star = withStar ? count : Number(hero ? row.star : row.initStar);
  const stars = TemplateReader.getTemplateById(hero ? TemplateReader.HEROSTAR : TemplateReader.ARMYSTAR, star);
  const grade = Number(hero ? row.potential : row.quality);
  const each = Number((stars?.backNum ?? '').split(',')[grade - GameDataConfig.AANDH_DEFUALT]) || 0;
  return { itemID: row.needSoul, itemValue: each * (withStar ? 1 : count) };
}
