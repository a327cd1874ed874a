import { canPay } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from './HeroDataClass';
import { countedSkillLevel, shownSkillLevel, SKILL_TOP, skillPrice } from './rules';

type Id = number | string;

const NORMAL = 0;

/** Cost of a shown skill level as "type:item:count". `sent` is the skill's present level as the server counts it. */
export function getCostAry(level: number, kind: number, quality: Id, sent: number): string {
  const cost = (row: number) => {
    const costs = TemplateReader.getTemplateById(TemplateReader.SKILLLV, row) as Record<string, unknown> | undefined;
    return String(costs?.[`cost${quality}`] ?? '');
  };
  if (CharData.isTV() || level < 1) return kind === NORMAL ? cost(Math.min(countedSkillLevel(level), SKILL_TOP)) : '';
  const { item, count } = skillPrice(level, sent, (row) => cost(Math.min(row, SysGameConfig.HERO_LV_MAX)));
  return item ? `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}` : '';
}

/** Returns the id (`which` 0) or the number (`which` 1) of the items that the next level of a skill costs. */
export function getItemID(nextLevel: number, kind: number, quality: Id, which: number, sent: number): number {
  return Number(getCostAry(nextLevel, kind, quality, sent).split(':')[which === 0 ? 1 : 2] ?? 0);
}

/** Whether the player cannot pay a cost. */
export function setIsCanUp(cost: string): boolean {
  return !!cost && !canPay(cost);
}

export function isSkillLevelUp(hero: HeroDataClass): boolean {
  const top = Math.min(shownSkillLevel(hero.lv), SKILL_TOP);
  return hero.FSkLv.some(
    (level, i) => level > 0 && level < top && canPay(getCostAry(level + 1, 0, hero.potential, hero.OldFSkLv[i])),
  );
}
