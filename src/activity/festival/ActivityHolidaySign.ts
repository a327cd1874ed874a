import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import { rowStates } from '../rowStates';
import { dayOfActivity, dayState, drawSignDay } from '../signDays';

/** One gift for each day of the festival. */
export class ActivityHolidaySign extends ActivityPage<'Holiday/Com_sign'> {
  constructor() {
    super('Holiday/Com_sign');
  }

  refresh(activity: ActivityInfo): void {
    const today = dayOfActivity(activity);
    const price = numberSetting(Setting.MISSED_FESTIVAL_DAY_PRICE);
    for (const day of rowStates(activity)) {
      const label = this.view.getChild(`lab_${Number(day.row.day)}` as 'lab_1');
      drawSignDay(label, activity.activityId, day, dayState(day, today), price);
    }
  }
}
