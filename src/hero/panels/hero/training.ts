import { costCount } from '../../../core/costs';
import { readProps } from '../../../core/readProps';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import { CharData } from '../../../player/CharData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { TRAINING_SLOTS } from '../../heroes/rules';
import { trainingRow } from '../../troops/trainingRanks';
import { columnText } from '../../../core/columnText';

// Rules for the training of a hero. At each training rank he has four slots, which the player fills with an item and
// silver each. A filled slot raises an attribute. Once all four are filled, the hero can rise to the next rank.

/** A hero fills four such slots at each training rank. */
export interface TrainingSlot {
  slot: (typeof TRAINING_SLOTS)[number];
  filled: boolean;
  /** Attribute that the filled slot raises, and by how much. */
  key: string;
  bonus: number;
  /** What the hero needs to fill this slot: his level, an item, its number, and silver. */
  level: number;
  item: number;
  count: number;
  silver: number;
  name: TextId;
  /** Whether the hero has reached `level`. */
  isReached: boolean;
  hasItem: boolean;
  hasSilver: boolean;
}

/** The four slots of the hero's training rank; none if the table lacks this rank. */
export function trainingSlots(hero: HeroDataClass): TrainingSlot[] {
  const rank = trainingRow(hero);
  if (!rank) return [];
  const isAtTop = hero.rank >= HeroData.getMaxRank();
  return TRAINING_SLOTS.map((slot) => {
    // An item and silver: "type:id:count,type:id:count".
    const cost = readCost(columnText(rank, `item${slot}`));
    const [attribute = { key: '', flat: 0 }] = readProps(columnText(rank, `prop${slot}`));
    const level = Number(columnText(rank, `lv${slot}`));
    return {
      slot,
      level,
      ...cost,
      key: attribute.key,
      bonus: attribute.flat,
      name: Number(columnText(rank, `lang${slot}`)) as TextId,
      // At the highest rank, there is nothing left to train.
      filled: isAtTop || hero[`equ${slot}Valid`] === 1,
      isReached: hero.lv >= level,
      hasItem: CharData.getResValue(cost.item) >= cost.count,
      hasSilver: CharData.silver >= cost.silver,
    };
  });
}

/** Reads what a slot costs: "kind:item:count,kind:silver:count". */
const readCost = (text: string): Pick<TrainingSlot, 'item' | 'count' | 'silver'> => ({
  item: Number(text.split(':')[1]),
  count: costCount(text),
  silver: costCount(text, 1),
});

/**
 * Returns the same slots, but assumes that the player fills them one after the other: `hasItem` and `hasSilver` then
 * depend on what earlier slots have used up.
 */
export function payableInTurn(slots: readonly TrainingSlot[]): TrainingSlot[] {
  const itemsLeft: Record<number, number> = {};
  let silverLeft = CharData.silver;
  return slots.map((entry) => {
    const { filled, isReached, item, count, silver } = entry;
    if (filled || !isReached) return entry;
    itemsLeft[item] ??= CharData.getResValue(item);
    const hasItem = itemsLeft[item] >= count;
    const hasSilver = silverLeft >= silver;
    if (hasItem && hasSilver) {
      itemsLeft[item] -= count;
      silverLeft -= silver;
    }
    return { ...entry, hasItem, hasSilver };
  });
}

/**
 * Silver for all slots that can be filled now. If it does not suffice for any of them, the price of the first one.
 * `slots` are those of `payableInTurn`.
 */
export function trainingPrice(slots: readonly TrainingSlot[]): number {
  const slotsWithItem = slots.filter(({ filled, isReached, hasItem }) => !filled && isReached && hasItem);
  const payableSlots = slotsWithItem.filter(({ hasSilver }) => hasSilver);
  const pricedSlots = payableSlots.length ? payableSlots : slotsWithItem.slice(0, 1);
  return pricedSlots.reduce((sum, { silver }) => sum + silver, 0);
}

/** Whether the hero's level is high enough for every slot of his training rank. */
export function canFillRank(hero: HeroDataClass): boolean {
  const row = trainingRow(hero);
  return !!row && TRAINING_SLOTS.every((slot) => Number(columnText(row, `lv${slot}`)) <= hero.lv);
}

/** Silver that the hero's next training rank costs. */
export function rankPrice(hero: HeroDataClass): number {
  const nextRank = Math.min(hero.rank + 1, HeroData.getMaxRank());
  return costCount(TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, nextRank)?.cost);
}

/** What the training button does: fill slots, or show where to get what is missing. */
type TrainingStep =
  | { kind: 'train' }
  | { kind: 'item'; slot: number }
  | { kind: 'silver'; silver: number }
  | { kind: 'level' };

/**
 * What the training button does while slots are empty: train if any slot can be filled, else show what the first one
 * lacks.
 */
export function nextTraining(slots: readonly TrainingSlot[]): TrainingStep {
  const fillable = slots.filter(({ filled, isReached }) => !filled && isReached);
  if (!fillable.length) return { kind: 'level' };
  if (fillable.some(({ hasItem, hasSilver }) => hasItem && hasSilver)) return { kind: 'train' };
  const [first] = fillable;
  return first.hasItem ? { kind: 'silver', silver: first.silver } : { kind: 'item', slot: first.slot };
}
