import { splitList } from '../../core/splitList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from './ComSlot';

/** One slot for each entry of a reward text. */
export function fillRewards(list: UiList, rewards: string | number | null | undefined): void {
  const entries = splitList(rewards);
  list.itemRenderer = (index: number, slot: UiComponent) => void ComSlot.setComSlot(slot, entries[index]);
  list.numItems = entries.length;
}
