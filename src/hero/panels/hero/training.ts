import { costCount } from '../../../core/costs';
import { readProps } from '../../../core/readProps';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import { CharData } from '../../../player/CharData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { TRAINING_SLOTS } from '../../heroes/rules';
import { trainingRow } from '../../troops/trainingRanks';

type Values = Record<string, number>;

/** One of the four things that a hero trains at each rank. */
export interface TrainingSlot {
  slot: (typeof TRAINING_SLOTS)[number];
  filled: boolean;
  key: string;
  bonus: number;
  /** What it asks for. */
  level: number;
  item: number;
  count: number;
  silver: number;
  name: TextId;
  /** The hero's level reaches. */
  isReached: boolean;
  hasItem: boolean;
  hasSilver: boolean;
}

export function trainingSlots(hero: HeroDataClass): TrainingSlot[] {
  const row = trainingRow(hero) as Record<string, unknown> | undefined;
  if (!row) return [];
  const isAtTop = hero.rank >= HeroData.getMaxRank();
  return TRAINING_SLOTS.map((slot) => {
    const cost = String(row[`item${slot}`]);
    const [{ key, flat } = { key: '', flat: 0 }] = readProps(row[`prop${slot}`]);
    const item = Number(cost.split(':')[1]);
    const level = Number(row[`lv${slot}`]);
    const count = costCount(cost);
    const silver = costCount(cost, 1);
    return {
      slot,
      level,
      item,
      count,
      silver,
      key,
      bonus: flat,
      name: Number(row[`lang${slot}`]) as TextId,
      filled: isAtTop || hero[`equ${slot}Valid`] === 1,
      isReached: hero.lv >= level,
      hasItem: CharData.getResValue(item) >= count,
      hasSilver: CharData.silver >= silver,
    };
  });
}

/** The same, but each slot that can be filled has only what those before it leave. */
export function inTurn(slots: readonly TrainingSlot[]): TrainingSlot[] {
  const left: Record<number, number> = {};
  let silverLeft = CharData.silver;
  return slots.map((entry) => {
    const { filled, isReached, item, count, silver } = entry;
    if (filled || !isReached) return entry;
    left[item] ??= CharData.getResValue(item);
    const hasItem = left[item] >= count;
    const hasSilver = silverLeft >= silver;
    if (hasItem && hasSilver) {
      left[item] -= count;
      silverLeft -= silver;
    }
    return { ...entry, hasItem, hasSilver };
  });
}

/** Whether his level opens every slot of his training rank. */
export function fillsRank(hero: HeroDataClass): boolean {
  const row = trainingRow(hero) as Record<string, unknown> | undefined;
  return !!row && TRAINING_SLOTS.every((slot) => Number(row[`lv${slot}`]) <= hero.lv);
}

/** Silver for the next rank. */
export function rankPrice(hero: HeroDataClass): number {
  return costCount(
    TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, Math.min(hero.rank + 1, HeroData.getMaxRank()))?.cost,
  );
}

interface Totals {
  slots: Values;
  ranks: Values;
  /** Ranks also raise attributes by shares, in ten-thousandths. */
  shares: Values;
}

/** What training has given: now, and after the next rank. A rank gives its own when it is left. */
export function trainingTotals(hero: HeroDataClass): { now: Totals; next: Totals } {
  const most = HeroData.getMaxRank();
  const after = (ranks: number): Totals => {
    const totals: Totals = { slots: {}, ranks: {}, shares: {} };
    for (let rank = 1; rank <= Math.min(ranks, most - 1); rank++) {
      HeroData.getSeverProps(
        TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * hero.job + rank) ?? {},
        TRAINING_SLOTS.length,
        totals.slots,
      );
      const row = TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, rank);
      for (const { key, share, flat } of readProps(row?.prop)) {
        totals.ranks[key] = (totals.ranks[key] ?? 0) + flat;
        totals.shares[key] = (totals.shares[key] ?? 0) + share;
      }
    }
    return totals;
  };
  const now = after(hero.rank - 1);
  if (hero.rank < most)
    for (const { filled, key, bonus } of trainingSlots(hero))
      if (filled) now.slots[key] = (now.slots[key] ?? 0) + bonus;
  return { now, next: after(hero.rank) };
}

type TrainingStep =
  | { kind: 'train' }
  | { kind: 'item'; slot: number }
  | { kind: 'silver'; silver: number }
  | { kind: 'level' };

/** What the button does for slots that are still empty: train what can be trained, else show what the first one lacks. */
export function nextTraining(slots: readonly TrainingSlot[]): TrainingStep {
  const reached = slots.filter(({ filled, isReached }) => !filled && isReached);
  if (!reached.length) return { kind: 'level' };
  if (reached.some(({ hasItem, hasSilver }) => hasItem && hasSilver)) return { kind: 'train' };
  const [first] = reached;
  return first.hasItem ? { kind: 'silver', silver: first.silver } : { kind: 'item', slot: first.slot };
}
