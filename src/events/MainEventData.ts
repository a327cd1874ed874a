import { ComPublicData } from '../core/ComPublicData';

/** `tab` is the event that is shown first. */
export class MainEventData extends ComPublicData {
  /** The boss of the day comes first. */
  tabml = false;

  override reset(): void {
    super.reset();
    this.tabml = false;
  }
}
