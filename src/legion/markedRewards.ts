import { splitList } from '../core/splitList';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { ComSlot } from '../ui/widgets/ComSlot';

/**
 * Numbers of the corner marks (`setAngleMark`) on rewards that only a perfectly completed mission brings.
 * `PERFECT_MARK` is for missions of the legion, `PERFECT_OWN_MARK` for missions of the player.
 */
export const PERFECT_MARK = 5;
export const PERFECT_OWN_MARK = 4;

const NO_MARK = 0;

interface Marks {
  /**
   * The rewards that show `mark` in the corner of their slot. `fillMarkedRewards` expects them at the beginning of
   * `rewards`.
   */
  perfect: string;
  mark: number;
  /** Whether these rewards can no longer be earned; they are shown in grey. */
  isLost?: boolean;
}

/** Lists the rewards of a mission, and marks those that only a perfectly completed mission brings. */
export function fillMarkedRewards(list: UiList, rewards: string, { perfect, mark, isLost = false }: Marks): void {
  const entries = splitList(rewards);
  const perfectCount = splitList(perfect).length;
  list.itemRenderer = (index, slot) => {
    // The list begins with the rewards for a perfect mission.
    const isForPerfect = index < perfectCount;
    ComSlot.setComSlot(slot as UiComponent, entries[index])
      .setAngleMark(isForPerfect ? mark : NO_MARK)
      .setGray(isLost && isForPerfect);
  };
  list.numItems = entries.length;
}
