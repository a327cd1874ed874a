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

/** What a number of souls is for. */
export enum SoulsFor {
  REACHING_STAR,
  /** The player can activate a hero whom he does not have yet with souls. */
  ACTIVATION,
  /** A player who gets a hero again receives souls instead. */
  DUPLICATE,
}

/** Number of souls in the table row of a star. Heroes of a higher quality have other numbers. */
export function getHeroSoulNum(hero: object, row: object | undefined, kind = SoulsFor.REACHING_STAR): number {
  const { count, active, backNum } = (row ?? {}) as Partial<StarRow>;
  // "number,number,…": the first one is for the lowest quality.
  const soulsByQuality = ([count, active, backNum][kind] ?? '').split(',');
  return Number(soulsByQuality[baseQuality((hero as AnyHero).id) - GameDataConfig.AANDH_DEFUALT] ?? 0) || 0;
}

function activationSouls(heroId: Id): number {
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
  return row ? getHeroSoulNum(row, starRow(row.star), SoulsFor.ACTIVATION) : 0;
}

/** Number of souls for the hero's next star, 0 at the highest one. For a hero whom the player lacks, to activate him. */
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
