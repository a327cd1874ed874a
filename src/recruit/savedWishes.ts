import { splitList } from '../core/splitList';
import { PubTab } from './PubTab';
import { BOX_OF_SLOT } from './wishBoxes';

// The wishes of a pool, one in each slot. They are sent and stored as the text "slot:id:state,…".

/** Index of the senior pool's wish slot for an SSS hero. */
export const SSS_SLOT = 3;

/** Number of open wish slots. The senior pool opens one slot at each number of draws in `thresholds`. */
export function openSlots(tab: PubTab, seniorTotal: number, thresholds: string): number {
  if (tab !== PubTab.Senior) return BOX_OF_SLOT[tab]?.length ?? 0;
  const totals = splitList(thresholds).map(Number);
  const firstClosedSlot = totals.findIndex((total) => total > seniorTotal);
  return firstClosedSlot < 0 ? totals.length : firstClosedSlot;
}

export interface Wish {
  id: number;
  /** 0: the player has not drawn the wished hero or troop type yet; other values: he has. */
  state: number;
}

const MOST_SLOTS = 10;

/** Reads "slot:id:state,…" into a list with one entry per slot. */
export function readWishes(text: string): Wish[] {
  const wishes: Wish[] = [];
  for (const [slot, id = 0, state = 0] of splitList(text).map((entry) => entry.split(':').map(Number))) {
    if (Number.isInteger(slot) && slot >= 0 && slot < MOST_SLOTS) wishes[slot] = { id, state };
  }
  return Array.from(wishes, (wish) => wish ?? { id: 0, state: 0 });
}

export const wishText = (wishes: readonly Wish[]): string =>
  wishes.flatMap(({ id, state }, slot) => (id ? [`${slot}:${id}:${state}`] : [])).join(',');

/** First open slot without a wish; -1 for none. Slots for which there are no candidates are skipped. */
export function emptySlot(
  wishes: readonly number[],
  openCount: number,
  tab: PubTab,
  candidates: Map<number, number[]> | null,
): number {
  for (let slot = 0; slot < openCount; slot++) {
    const boxes = BOX_OF_SLOT[tab]?.[slot] ?? [];
    const hasCandidates = boxes.some((box) => candidates?.get(box)?.length);
    const hasWish = wishes[slot] > 0;
    if (hasCandidates && !hasWish) return slot;
  }
  return -1;
}
