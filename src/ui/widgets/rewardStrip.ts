import { splitList } from '../../core/splitList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from './ComSlot';

/** Corner mark for rewards of the first victory only. */
const FIRST_VICTORY_MARK = 7;

/** Fills a list with one slot for each reward. */
export function fillRewards(list: UiList, rewards: string | number | null | undefined, areFirst = false): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) =>
    void ComSlot.setComSlot(slot, entries[index]).setAngleMark(areFirst ? FIRST_VICTORY_MARK : 0);
  list.numItems = entries.length;
}

/** Fills a list with one slot for each reward, with a tick if the player has received them. */
export function fillPrizes(list: UiList, rewards: string | null | undefined, isTaken: boolean): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) =>
    void ComSlot.setComSlot(slot, entries[index]).setReceive(isTaken);
  list.numItems = entries.length;
}
