import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from './HeroDataClass';
import { getHeroById, heroesById, sortByStrength } from './ownHeroes';
import { shownSkillLevel, SKILL_TOP } from './skillLevels';

type Id = number | string;

/**
 * The strongest heroes of a quality who can still gain stars. Quality 0 returns heroes of any quality who can awaken.
 */
export function getNeedHeroAry(quality: number): HeroDataClass[] {
  const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
  const isMeant = (hero: HeroDataClass) =>
    quality === 0 ? hero.star >= HERO_WITHOUT_UPSKILL : hero.potential === quality;
  return Object.values(heroesById)
    .sort(sortByStrength)
    .filter((hero) => hero.star < HERO_STAR && isMeant(hero))
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}

/** The strongest heroes who have a skill that can be raised at their present level. */
export function getSkillHero(): HeroDataClass[] {
  const highestSkillLevel = (hero: HeroDataClass) => Math.min(SKILL_TOP, shownSkillLevel(hero.lv));
  return Object.values(heroesById)
    .sort(sortByStrength)
    .filter((hero) => hero.FSkLv.some((level) => level > 0 && level < highestSkillLevel(hero)))
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}

/** Game features for which a gift's items can be: stars, awakening, talents, training, skills. */
const FEATURES = [
  FunctionManageIdx.HERO_ASCEND_STAR,
  FunctionManageIdx.HERO_ASCEND_STAR,
  FunctionManageIdx.HERO_TALENT,
  FunctionManageIdx.HERO_TRAINGING,
  FunctionManageIdx.HERO_SKILL,
];
const AWAKENING_STONES: readonly number[] = [GameDataConfig.HERO_JX_STONE, GameDataConfig.HERO_JX_STONEPIECE];
/** Souls for all heroes of a quality, each with the box from which the player can choose one. */
const COMMON_SOULS: readonly (readonly number[])[] = [
  [GameDataConfig.HERO_SOUL, GameDataConfig.HERO_SELECT_BOX],
  [GameDataConfig.HERO_USESOUL, GameDataConfig.HERO_USESELECT_BOX],
  [GameDataConfig.HERO_LEGENGDSOUL, GameDataConfig.HERO_LEGENGDSELECT_BOX],
  [GameDataConfig.HERO_GODSOUL, GameDataConfig.HERO_GODSSELECT_BOX],
];

/** Quality for which `getNeedHeroAry` returns the heroes of any quality who can awaken. */
const WHO_CAN_AWAKEN = 0;

/** The player's heroes who can use the items of a gift. `kind`: what the gift is for, as an index in `FEATURES`. */
export function getHeroAry(items: readonly (readonly Id[])[], kind: number): HeroDataClass[] {
  if (!isOpen(FEATURES[kind])) return [];
  const heroes: HeroDataClass[] = [];
  const listedQualities = new Set<number>();
  // Each item is "type, id, count".
  for (const [, id] of items) {
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    if (!item) continue;
    // Some items help only one hero, for example his own souls.
    const onlyUser = onlyUserOf(item);
    const isAwakeningStone = AWAKENING_STONES.includes(Number(id));
    if (onlyUser !== undefined) heroes.push(...ownHero(onlyUser));
    // The gift's other items are awakening stones too, for the same heroes.
    else if (isAwakeningStone) return [...heroes, ...getNeedHeroAry(WHO_CAN_AWAKEN)];
    else heroes.push(...usersOf(Number(id), listedQualities));
  }
  return heroes;
}

/**
 * The heroes who can use a skill book, or a soul for all heroes of a quality. A gift may have such a soul and also the
 * box from which it can be chosen: heroes of `listedQualities` are not listed twice.
 */
function usersOf(itemId: number, listedQualities: Set<number>): HeroDataClass[] {
  if (itemId === GameDataConfig.HERO_SKILL_ID) return getSkillHero();
  const quality = qualityHelpedBy(itemId);
  if (!quality || listedQualities.has(quality)) return [];
  listedQualities.add(quality);
  return getNeedHeroAry(quality);
}

/** A list with the hero, or an empty one if the player does not own him. */
function ownHero(id: Id): HeroDataClass[] {
  const hero = getHeroById(id);
  return hero ? [hero] : [];
}

/** Id of the only hero who can use an item, such as his souls or talent stones. Undefined if several heroes can. */
function onlyUserOf({ type, data }: { type: number; data: string }): string | undefined {
  if (type === GameDataConfig.HERO_TALENT_STO) return data;
  const isForSeveral = type === GameDataConfig.ITEM_TYPE_ITEM || type === GameDataConfig.ITEM_TYPE_USE;
  return isForSeveral ? undefined : data.split(':')[0];
}

/** Quality of the heroes who can use an item if it is a soul for all heroes of a quality, or its box; else 0. */
function qualityHelpedBy(itemId: number): number {
  const soul = COMMON_SOULS.find((soulAndBox) => soulAndBox.includes(itemId))?.[0];
  return soul ? Number(TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data) : 0;
}
