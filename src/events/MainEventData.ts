import { ComPublicData } from '../core/ComPublicData';

/** Parameters of the event dialog. `tab` is the id of the event to open. */
export class MainEventData extends ComPublicData {
  /** If true and `tab` is not set, the dialog opens the boss of the day. */
  tabml = false;

  override reset(): void {
    super.reset();
    this.tabml = false;
  }
}
