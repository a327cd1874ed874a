import { ComPublicData } from '../core/ComPublicData';

/** What an activity dialog opens with, and what it gives to its pages. */
export class ActivityParam extends ComPublicData {
  defaultActID = 0;
  /** A page; its activity is shown. */
  panelID = 0;
  /** The same, for callers that know no other name for it. */
  actplid = 0;
  /** One of several tabs of the activity. */
  tabName = '';

  override reset(): void {
    super.reset();
    this.defaultActID = 0;
    this.panelID = 0;
    this.actplid = 0;
    this.tabName = '';
  }
}
