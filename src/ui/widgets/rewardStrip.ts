import { splitList } from '../../core/splitList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from './ComSlot';

/** The corner of what only a first victory brings. */
const FIRST_TIME = 7;

/** One slot for each entry of a reward text. */
export function fillRewards(list: UiList, rewards: string | number | null | undefined, areFirst = false): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) =>
    void ComSlot.setComSlot(slot, entries[index]).setAngleMark(areFirst ? FIRST_TIME : 0);
  list.numItems = entries.length;
}

/** The same, ticked once the player has taken them. */
export function fillPrizes(list: UiList, rewards: string | null | undefined, isTaken: boolean): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) =>
    void ComSlot.setComSlot(slot, entries[index]).setReceive(isTaken);
  list.numItems = entries.length;
}
