import { canPay, costCount } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { getHeroById } from '../heroes/ownHeroes';
import { TRAINING_SLOTS } from '../heroes/rules';

type Id = number | string;

export function getMaxRank(): number {
  return TemplateReader.getTemplateArray(TemplateReader.HEROUPGRADE).length;
}

export function getHeroTraining(
  heroId: Id,
): { rank: number; equ1: number; equ2: number; equ3: number; equ4: number } | undefined {
  const hero = getHeroById(heroId);
  return (
    hero && {
      rank: hero.rank,
      equ1: hero.equ1Valid,
      equ2: hero.equ2Valid,
      equ3: hero.equ3Valid,
      equ4: hero.equ4Valid,
    }
  );
}

export function trainingRow(hero: HeroDataClass) {
  return TemplateReader.getTemplateById(
    TemplateReader.HEROTRAIN,
    1000 * hero.job + Math.min(hero.rank, getMaxRank() - 1),
  );
}

/** The highest training rank that the hero can reach at his level. */
export function getMaxRankByLv(hero: HeroDataClass): number {
  let rank = 1;
  for (const most = getMaxRank(); rank < most; rank++) {
    const row = TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * hero.job + rank);
    if (!row || [row.lv1, row.lv2, row.lv3, row.lv4].some((level) => level > hero.lv)) break;
  }
  return rank;
}

export function trainUpdate(hero: HeroDataClass): boolean {
  return isOpen(FunctionManageIdx.HERO_TRAINGING) && getCanUpdateHero(hero);
}

export function getCanUpdateHero(hero: HeroDataClass): boolean {
  return canTrain(hero, 'every');
}

/**
 * Whether the hero can rise in rank, if all slots are filled. Otherwise whether `some` or `every` empty slot can be
 * filled.
 */
export function canTrain(hero: HeroDataClass, which: 'some' | 'every'): boolean {
  const most = getMaxRank();
  if (hero.rank >= most) return false;
  const open = TRAINING_SLOTS.filter((slot) => hero[`equ${slot}Valid`] !== 1);
  if (!open.length) {
    const next = TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, Math.min(hero.rank + 1, most));
    return !!next && costCount(next.cost) < CharData.silver;
  }
  const row = trainingRow(hero);
  return !!row && open[which]((slot) => hero.lv >= Number(row[`lv${slot}`]) && canPay(row[`item${slot}`], 2));
}
