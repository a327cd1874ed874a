import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { ComSlot } from '../ui/widgets/ComSlot';

/** Slots for rewards of which the first ones bear a mark. */
export function fillMarkedRewards(list: UiList, rewards: string, marked: number, mark: number): void {
  const entries = rewards.split(',').filter(Boolean);
  list.itemRenderer = (index, slot) =>
    void ComSlot.setComSlot(slot as UiComponent, entries[index]).setAngleMark(index < marked ? mark : 0);
  list.numItems = entries.length;
}
