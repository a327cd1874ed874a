import { canPay, costCount } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { getHeroById } from '../heroes/ownHeroes';
import { TRAINING_SLOTS } from '../heroes/rules';

type Id = number | string;

/** Id of a row in the table of training: what a hero of this job must pay at this rank. */
const trainingId = (job: number, rank: number) => 1000 * job + rank;

export function getMaxRank(): number {
  return TemplateReader.getTemplateArray(TemplateReader.HEROUPGRADE).length;
}

/** A hero's training rank, and which of its four slots are filled (1). */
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

/** Table row with the requirements of the hero's present rank. The highest rank has none, so the last row is used. */
export function trainingRow(hero: HeroDataClass) {
  const rank = Math.min(hero.rank, getMaxRank() - 1);
  return TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, trainingId(hero.job, rank));
}

/** The highest training rank that the hero can reach at his level. Each of the four slots of a rank needs a level. */
export function getMaxRankByLv(hero: HeroDataClass): number {
  const highestRank = getMaxRank();
  let rank = 1;
  for (; rank < highestRank; rank++) {
    const row = TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, trainingId(hero.job, rank));
    const isLevelTooLow = !row || [row.lv1, row.lv2, row.lv3, row.lv4].some((level) => level > hero.lv);
    if (isLevelTooLow) break;
  }
  return rank;
}

export function trainUpdate(hero: HeroDataClass): boolean {
  return isOpen(FunctionManageIdx.HERO_TRAINGING) && getCanUpdateHero(hero);
}

export function getCanUpdateHero(hero: HeroDataClass): boolean {
  return canTrain(hero, { allSlots: true });
}

/**
 * Whether the player can fill one of the hero's empty training slots now; with `allSlots`, all of them. Once the four
 * slots are filled, whether he can raise the hero's rank.
 */
export function canTrain(hero: HeroDataClass, { allSlots = false } = {}): boolean {
  if (hero.rank >= getMaxRank()) return false;
  const emptySlots = TRAINING_SLOTS.filter((slot) => hero[`equ${slot}Valid`] !== 1);
  if (!emptySlots.length) return canRaiseRank(hero);
  const row = trainingRow(hero);
  if (!row) return false;
  // A slot costs an item and silver: the first two entries of its column.
  const canFill = (slot: (typeof TRAINING_SLOTS)[number]) =>
    hero.lv >= Number(row[`lv${slot}`]) && canPay(row[`item${slot}`], 2);
  return allSlots ? emptySlots.every(canFill) : emptySlots.some(canFill);
}

/** Whether the player has more silver than the hero's next rank costs. */
function canRaiseRank(hero: HeroDataClass): boolean {
  const nextRank = TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, hero.rank + 1);
  return !!nextRank && costCount(nextRank.cost) < CharData.silver;
}
