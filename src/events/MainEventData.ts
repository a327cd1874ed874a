import { ComPublicData } from '../core/ComPublicData';

/** `tab` is the id of the event to open. */
export class MainEventData extends ComPublicData {
  /** Opens the boss of the day if `tab` is not set. */
  tabml = false;

  override reset(): void {
    super.reset();
    this.tabml = false;
  }
}
