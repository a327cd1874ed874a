import type { ComponentName } from '../engine/ui/UiShapes';
import { Page } from '../ui/framework/Page';
import { fillRewards } from '../ui/widgets/rewardStrip';
import type { EventRecord } from './eventRows';
import type { EventRow } from './eventInfo';

/** Base of the pages in the event dialog. Shows the description, the rewards and the state of one event. */
export abstract class EventPage<K extends ComponentName> extends Page<K> {
  /** `record` is the row of the event in the table `EVENT`. */
  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay();
    const row = record as EventRow | null | undefined;
    this.view.text = row?.describe ?? '';
    this.showRewards(row?.rewards ?? '');
    this.update();
    return true;
  }

  protected showRewards(rewards: string): void {
    fillRewards(this.view.findChild('lst_rewards') ?? this.view.findChild('lst_item')!, rewards);
  }

  protected abstract update(): void;
}
