import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { QF_Window } from '../ui/framework/QF_Window';
import { goToEvent, showDetail, EventButton } from './calendarDetail';
import type { TimeAxisInfoData } from './TimeAxisInfoData';
import { TimeAxisLogic } from './TimeAxisLogic';

/** Fraction of the screen width. If the pointer is further to the right, the pop-up opens on its left side. */
const LEFT_PART = 0.6;

/** Pop-up beside the pointer that describes one entry of the calendar. */
export class TimeAxisInfo extends QF_Window<'AcEvent/win_function_tips'> {
  private calendarId = 0;

  constructor() {
    super('AcEvent/win_function_tips', { autoCenter: false });
    this.view.getChild('btn_go').onClick(this, this.onClickJump);
  }

  /** Describes the event that the player has tapped. */
  override onDisplay(record: TimeAxisInfoData): boolean {
    const { data: event, index } = record;
    const row = event && TemplateReader.getTemplateById('Calendar', event.id);
    if (!row || !event.aryItem[index]) return false;
    super.onDisplay(record);
    this.calendarId = event.id;
    TimeAxisLogic.viewInfo(event.id);
    this.placeBesidePointer();
    const { view } = this;
    showDetail(view, row, event.aryItem[index]);
    // `showDetail` has chosen the page of `c_btn`.
    view.getChild('btn_go').enabled = view.getController('c_btn').selectedIndex === EventButton.ENABLED;
    return true;
  }

  /** Places the pop-up on the side of the pointer that has more room, and inside the screen. */
  private placeBesidePointer(): void {
    const { view } = this;
    const pointer = stage.input.last;
    const isLeftOfPointer = pointer.x >= stage.width * LEFT_PART;
    view.setPivot(isLeftOfPointer ? 1 : 0, 0.5, true);
    view.setPage('c_show', isLeftOfPointer);
    const halfHeight = (view.height * view.scaleY) / 2;
    view.setXY(pointer.x, Math.min(Math.max(pointer.y, halfHeight), stage.height - halfHeight));
  }

  onClickJump(): void {
    const row = TemplateReader.getTemplateById('Calendar', this.calendarId);
    if (row) goToEvent(row);
  }
}
