/*
 * Shows a `TimeAxis` page at the position of the layout's `page` child. The window passes opening
 * and closing on to the page.
 */
import { QF_Window } from '../ui/framework/QF_Window';
import { TimeAxis } from './TimeAxis';

/** Window with nothing but the calendar. The main interface opens it. */
export class TimeAxisWindow extends QF_Window<'AcEvent/Win_calendar'> {
  private readonly page = new TimeAxis();

  constructor() {
    super('AcEvent/Win_calendar');
    const place = this.view.getChild('page');
    this.page.setXY(place.x, place.y);
    this.view.addChild(this.page);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    // The page's result decides what the window reports to its caller.
    return this.page.onDisplay();
  }

  override onHide(): void {
    super.onHide();
    this.page.onHide();
  }
}
