import { canPay } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from './HeroDataClass';
import { learnsByTraining, SkillKind } from './skillOpenings';
import { firstServerLevel, shownSkillLevel, SKILL_TOP, skillPrice } from './skillLevels';

type Id = number | string;

/**
 * Cost of raising a skill to `level`, as the player sees it: "type:item:count". `quality` is that of the hero. In the
 * edition in which heroes learn by training, only battle skills have a cost.
 */
export function getCostAry(level: number, kind: number, quality: Id, serverLevel: number): string {
  if (!learnsByTraining()) return costOfSmallerLevels(level, quality, serverLevel);
  return kind === SkillKind.BATTLE ? singleCost(level, quality) : '';
}

/**
 * Sum of the prices of the smaller levels into which the server divides `level`, from the present one, `serverLevel`,
 * on.
 */
function costOfSmallerLevels(level: number, quality: Id, serverLevel: number): string {
  const priceOf = (smallerLevel: number) =>
    costOfServerLevel(Math.min(smallerLevel, SysGameConfig.HERO_LV_MAX), quality);
  const { item, count } = skillPrice(level, serverLevel, priceOf);
  return item ? `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}` : '';
}

/** The price of the smaller level with which `level` begins, without those before it. */
function singleCost(level: number, quality: Id): string {
  return costOfServerLevel(Math.min(firstServerLevel(level), SKILL_TOP), quality);
}

/** Cost of one of the smaller levels, "type:item:count". Each quality of heroes has its own column, such as `cost5`. */
function costOfServerLevel(serverLevel: number, quality: Id): string {
  const costs = TemplateReader.getTemplateById(TemplateReader.SKILLLV, serverLevel) as
    | Record<string, unknown>
    | undefined;
  return String(costs?.[`cost${quality}`] ?? '');
}

/** Returns the id (`which` 0) or the number (`which` 1) of the items that the next level of a skill costs. */
export function getItemID(nextLevel: number, kind: number, quality: Id, which: number, serverLevel: number): number {
  return Number(getCostAry(nextLevel, kind, quality, serverLevel).split(':')[which === 0 ? 1 : 2] ?? 0);
}

/** Whether the player cannot pay a cost. */
export function setIsCanUp(cost: string): boolean {
  return !!cost && !canPay(cost);
}

/** Whether the player can raise one of the hero's battle skills now. The hero's level limits those of his skills. */
export function isSkillLevelUp(hero: HeroDataClass): boolean {
  const highestLevel = Math.min(shownSkillLevel(hero.lv), SKILL_TOP);
  return hero.FSkLv.some((level, place) => {
    const canRise = level > 0 && level < highestLevel;
    return canRise && canPay(getCostAry(level + 1, SkillKind.BATTLE, hero.potential, hero.OldFSkLv[place]));
  });
}
