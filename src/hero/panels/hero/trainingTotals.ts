import { readProps } from '../../../core/readProps';
import { TemplateReader } from '../../../core/TemplateReader';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { TRAINING_SLOTS } from '../../heroes/rules';
import { trainingSlots } from './training';

type Values = Record<string, number>;

/** Attributes gained by training, by the attribute's key. */
interface Totals {
  slots: Values;
  ranks: Values;
  /** Percentage bonuses of the ranks, in ten-thousandths. */
  shares: Values;
}

/**
 * Attributes that the hero has gained by training, now and after the next rank. The bonus of a rank is added when the
 * hero leaves that rank.
 */
export function trainingTotals(hero: HeroDataClass): { now: Totals; next: Totals } {
  const now = totalsOfRanks(hero.job, hero.rank - 1);
  const isBelowTop = hero.rank < HeroData.getMaxRank();
  const filledSlots = isBelowTop ? trainingSlots(hero).filter(({ filled }) => filled) : [];
  for (const { key, bonus } of filledSlots) now.slots[key] = (now.slots[key] ?? 0) + bonus;
  return { now, next: totalsOfRanks(hero.job, hero.rank) };
}

/** Sums of all slots and bonuses of the first `completedRanks` ranks. The highest rank has neither slots nor a bonus. */
function totalsOfRanks(job: number, completedRanks: number): Totals {
  const totals: Totals = { slots: {}, ranks: {}, shares: {} };
  const lastRank = Math.min(completedRanks, HeroData.getMaxRank() - 1);
  for (let rank = 1; rank <= lastRank; rank++) {
    // The ranks of job 3 have the ids 3001, 3002 and so on.
    const slots = TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * job + rank) ?? {};
    // Adds the attributes of the four slots to `totals.slots`.
    HeroData.getSeverProps(slots, TRAINING_SLOTS.length, totals.slots);
    const rankBonus = TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, rank)?.prop;
    for (const { key, share, flat } of readProps(rankBonus)) {
      totals.ranks[key] = (totals.ranks[key] ?? 0) + flat;
      totals.shares[key] = (totals.shares[key] ?? 0) + share;
    }
  }
  return totals;
}
