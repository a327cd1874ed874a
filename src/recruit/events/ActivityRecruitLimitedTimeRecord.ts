/*
 * Lists the recorded prizes of one wheel event as lines of text. `onDisplay` stores the event's id
 * and fills the list through `update`, which runs again on each `ACTIVITY_UPDATE`, so the list
 * follows the event's records while the window is open.
 */
import { ActivityLogic } from '../../activity/ActivityLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { ActivityRecruitLimitedTimeRecordData } from './ActivityRecruitLimitedTimeRecordData';
import { recordTexts } from './rollRecords';

const WON_TEXT = 108192;

/** Window with all recorded prizes of the wheel, the latest first. */
export class ActivityRecruitLimitedTimeRecord extends QF_Window<'RecruitLimitedTime/PrizeRecord'> {
  private activityId = 0;

  constructor() {
    super('RecruitLimitedTime/PrizeRecord');
    this.view.getChild('lst_PrizeRecord').setVirtual();
  }

  override onDisplay(record: ActivityRecruitLimitedTimeRecordData): boolean {
    super.onDisplay(record);
    // Must be set before `update` runs, because `update` looks the event up by this id.
    this.activityId = record.activityId;
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.update);
    this.update();
    return true;
  }

  /** Lists the prizes, or closes the window if the event has ended. */
  private update(): void {
    const activity = ActivityLogic.inst.getData(this.activityId);
    if (!activity?.isShow) {
      this.closeInterface();
      return;
    }
    const records = recordTexts(activity.resultInfo.aryRecord, WON_TEXT);
    const list = this.view.getChild('lst_PrizeRecord');
    // Assigned before `numItems`, so that lines drawn for the new count read this call's `records`
    // and not those of an earlier update.
    list.itemRenderer = (index: number, line: UiOf<'RecruitLimitedTime/record'>) =>
      void (line.getChild('text_des').text = records[index]);
    list.numItems = records.length;
  }
}
