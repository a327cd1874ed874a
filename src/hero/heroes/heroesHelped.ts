import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from './HeroDataClass';
import { getHeroById, heroesById, sortByStrength } from './ownHeroes';
import { shownSkillLevel, SKILL_TOP } from './rules';

type Id = number | string;

/**
 * The strongest heroes of a quality who can still gain stars. Quality 0 returns heroes of any quality who can awaken.
 */
export function getNeedHeroAry(quality: number): HeroDataClass[] {
  const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
  return Object.values(heroesById)
    .sort(sortByStrength)
    .filter(
      (hero) =>
        hero.star < HERO_STAR && (quality === 0 ? hero.star >= HERO_WITHOUT_UPSKILL : hero.potential === quality),
    )
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}

/** The strongest heroes who have a skill that can be raised at their present level. */
export function getSkillHero(): HeroDataClass[] {
  return Object.values(heroesById)
    .sort(sortByStrength)
    .filter((hero) => hero.FSkLv.some((level) => level > 0 && level < Math.min(SKILL_TOP, shownSkillLevel(hero.lv))))
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}

/**
 * Heroes who can use the items of a gift. `kind` says what the items are for: 0 stars, 1 awakening, 2 talents, 3
 * training, 4 skills.
 */
export function getHeroAry(items: readonly (readonly Id[])[], kind: number): HeroDataClass[] {
  const Idx = FunctionManageIdx;
  const gate = [Idx.HERO_ASCEND_STAR, Idx.HERO_ASCEND_STAR, Idx.HERO_TALENT, Idx.HERO_TRAINGING, Idx.HERO_SKILL][kind];
  if (!isOpen(gate)) return [];
  const Config = GameDataConfig;
  const souls: readonly (readonly number[])[] = [
    [Config.HERO_SOUL, Config.HERO_SELECT_BOX],
    [Config.HERO_USESOUL, Config.HERO_USESELECT_BOX],
    [Config.HERO_LEGENGDSOUL, Config.HERO_LEGENGDSELECT_BOX],
    [Config.HERO_GODSOUL, Config.HERO_GODSSELECT_BOX],
  ];
  const heroes: HeroDataClass[] = [];
  const qualities = new Set<number>();
  const addOwned = (id: Id) => heroes.push(...[getHeroById(id)].filter((hero) => !!hero));
  for (const [, id] of items) {
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    if (!item) continue;
    const itemId = Number(id);
    const type = item.type;
    if (type === Config.HERO_TALENT_STO) addOwned(item.data);
    else if (type !== Config.ITEM_TYPE_ITEM && type !== Config.ITEM_TYPE_USE) addOwned(item.data.split(':')[0]);
    else if (itemId === Config.HERO_JX_STONE || itemId === Config.HERO_JX_STONEPIECE)
      return [...heroes, ...getNeedHeroAry(0)];
    else if (itemId === Config.HERO_SKILL_ID) heroes.push(...getSkillHero());
    else {
      const soul = souls.find((group) => group.includes(itemId))?.[0];
      const quality = soul ? Number(TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data) : 0;
      if (!quality || qualities.has(quality)) continue;
      qualities.add(quality);
      heroes.push(...getNeedHeroAry(quality));
    }
  }
  return heroes;
}
