import { ComPublicData } from '../core/ComPublicData';

/** Parameters that open an activity dialog. The dialog passes them on to the page. */
export class ActivityParam extends ComPublicData {
  defaultActID = 0;
  /** Panel id of a page, to open the activity that this page shows. */
  panelID = 0;
  /** Same as `panelID`, for callers that use this name. */
  actplid = 0;
  /** Name of the tab, for activities with several tabs. */
  tabName = '';

  override reset(): void {
    super.reset();
    this.defaultActID = 0;
    this.panelID = 0;
    this.actplid = 0;
    this.tabName = '';
  }
}
