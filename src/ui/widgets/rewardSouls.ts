import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';

interface Souls {
  itemID: number;
  itemValue: number;
}

const NO_SOULS: Readonly<Souls> = { itemID: 0, itemValue: 0 };

/** The souls that a player receives instead of a hero or troop type that he already has: item and count. */
export function soulsOf(kind: number, id: number, count: number): Souls {
  if (kind === GameDataConfig.COST_TYPE_HERO) return soulsOfHero(id, count);
  // The reward is one hero, and `count` is his star.
  if (kind === GameDataConfig.COST_TYPE_HERO_STAR) return soulsOfHero(id, 1, count);
  const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
  if (!troop) return { ...NO_SOULS };
  const starRow = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, troop.initStar);
  return { itemID: troop.needSoul, itemValue: soulsFor(troop.quality, starRow) * count };
}

/** The heroes have the star with which players first get them if `star` is missing. */
function soulsOfHero(id: number, count: number, star?: number): Souls {
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, id);
  if (!hero) return { ...NO_SOULS };
  const starRow = TemplateReader.getTemplateById(TemplateReader.HEROSTAR, star ?? hero.star);
  return { itemID: hero.needSoul, itemValue: soulsFor(hero.potential, starRow) * count };
}

/** Souls for one hero or troop type of this quality. `backNum` lists them by quality, from `AANDH_DEFUALT` on. */
function soulsFor(quality: number, starRow: { backNum: string } | undefined): number {
  const soulsByQuality = (starRow?.backNum ?? '').split(',');
  return Number(soulsByQuality[quality - GameDataConfig.AANDH_DEFUALT]) || 0;
}
