import { GameDataConfig } from '../../core/GameDataConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { getHeroById } from './ownHeroes';

type Id = number | string;

/** A hero that the player owns, or a row of the hero table. */
export type AnyHero = { id: Id };
export type StarRow = RowOf<typeof TemplateReader.HEROSTAR>;

export function starRow(star: number): StarRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.HEROSTAR, Math.min(star, GameDataConfig.HERO_STAR));
}

export function baseQuality(heroId: Id): number {
  return TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.potential ?? 0;
}

export function ownSouls(heroId: Id): number {
  return CharData.getResValue(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.needSoul ?? 0);
}

/**
 * Number of souls in a star's table row. `kind`: 0 to reach the star, 1 to activate the hero, 2 returned for a
 * duplicate.
 */
export function getHeroSoulNum(hero: object, row: object | undefined, kind = 0): number {
  const { count, active, backNum } = (row ?? {}) as Partial<StarRow>;
  const list = ([count, active, backNum][kind] ?? '').split(',');
  return Number(list[baseQuality((hero as AnyHero).id) - GameDataConfig.AANDH_DEFUALT] ?? 0) || 0;
}

function activationSouls(heroId: Id): number {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  return row ? getHeroSoulNum(row, starRow(row.star), 1) : 0;
}

export function getNeedSoulNum(heroId: Id): number {
  const hero = getHeroById(heroId);
  if (!hero) return activationSouls(heroId);
  return hero.star >= GameDataConfig.HERO_STAR ? 0 : getHeroSoulNum(hero, starRow(hero.star + 1));
}

export function getHeroUpSoulNum(heroId: Id, owned: boolean): number {
  const hero = getHeroById(heroId);
  return owned && hero
    ? getHeroSoulNum(hero, TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star + 1))
    : activationSouls(heroId);
}

/** Id of the soul that can be used for all heroes of a quality. */
export function getHeroUseSoul(quality: Id): number {
  const { HERO_GODSOUL, HERO_LEGENGDSOUL, HERO_USESOUL, HERO_SOUL } = GameDataConfig;
  return (
    [HERO_GODSOUL, HERO_LEGENGDSOUL, HERO_USESOUL].find(
      (soul) => Number(TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data) === Number(quality),
    ) ?? HERO_SOUL
  );
}
