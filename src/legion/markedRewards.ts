import { splitList } from '../core/splitList';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { ComSlot } from '../ui/widgets/ComSlot';

/** Marks of what only a perfect mission brings: one of the whole legion, and one of the player's own. */
export const PERFECT = 5;
export const PERFECT_OWN = 4;

interface Marks {
  /** Those of the rewards, the first, that bear the mark. */
  perfect: string;
  mark: number;
  /** They are not earned any more. */
  isLost?: boolean;
}

export function fillMarkedRewards(list: UiList, rewards: string, { perfect, mark, isLost = false }: Marks): void {
  const entries = splitList(rewards);
  const marked = splitList(perfect).length;
  list.itemRenderer = (index, slot) =>
    void ComSlot.setComSlot(slot as UiComponent, entries[index])
      .setAngleMark(index < marked ? mark : 0)
      .setGray(isLost && index < marked);
  list.numItems = entries.length;
}
