import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { QF_Window } from '../ui/framework/QF_Window';
import { goToEvent, showDetail } from './calendarDetail';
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

  override onDisplay(record: TimeAxisInfoData): boolean {
    const { data, index } = record;
    const row = data && TemplateReader.getTemplateById('Calendar', data.id);
    if (!row || !data.aryItem[index]) return false;
    super.onDisplay(record);
    this.calendarId = data.id;
    TimeAxisLogic.viewInfo(data.id);
    const { view } = this;
    const pointer = stage.input.last;
    const right = pointer.x < stage.width * LEFT_PART;
    view.setPivot(right ? 0 : 1, 0.5, true);
    view.setPage('c_show', right ? 0 : 1);
    const half = (view.height * view.scaleY) / 2;
    view.setXY(pointer.x, Math.min(Math.max(pointer.y, half), stage.height - half));
    showDetail(view, row, data.aryItem[index]);
    view.getChild('btn_go').enabled = view.getController('c_btn').selectedIndex === 0;
    return true;
  }

  onClickJump(): void {
    const row = TemplateReader.getTemplateById('Calendar', this.calendarId);
    if (row) goToEvent(row);
  }
}
