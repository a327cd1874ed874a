import type { ComPublicData } from '../../core/ComPublicData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ActivityBinding } from './ActivityBinding';
import type { ChannelActivity } from './channelActivity';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

/** A window that belongs to one activity. */
export abstract class ActivityWindow<out K extends ComponentName = AnyComponent> extends QF_Window<K> {
  protected readonly binding: ActivityBinding;

  /** Events that refresh it, besides changes of the activity. */
  constructor(component: K, events: readonly string[] = []) {
    super(component);
    this.binding = new ActivityBinding(this, events);
    this.view.findChild('btn_close')?.onClick(this, this.closeInterfaceAndRestore);
  }

  abstract refresh(activity: ChannelActivity): void;

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    return this.binding.open(record);
  }

  override onHide(): void {
    super.onHide();
    this.binding.close();
  }
}
