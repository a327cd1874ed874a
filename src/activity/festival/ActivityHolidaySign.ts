/*
 * On each refresh, works out today's day and the price once, then matches every festival day to
 * the label `lab_<id>` and passes `drawSignDay` what it needs to draw that day and claim its
 * award.
 */
import { sendGetReward } from '../claims';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import { dayOfActivity, dayState, drawSignDay, festivalDays } from '../signDays';

/** A gift for each day of the festival. */
export class ActivityHolidaySign extends ActivityPage<'Holiday/Com_sign'> {
  constructor() {
    super('Holiday/Com_sign');
  }

  refresh(activity: ActivityInfo): void {
    const today = dayOfActivity(activity);
    const price = numberSetting(Setting.MISSED_FESTIVAL_DAY_PRICE);
    for (const day of festivalDays(activity)) {
      const label = this.view.findChild(`lab_${day.id}`) as UiOf<'Activity/sign_day'> | null;
      const claim = () => sendGetReward(activity.activityId, day.award);
      // A day without its label in the view is skipped, so the other days are still drawn.
      if (label) drawSignDay(label, day, dayState(day, today), price, claim);
    }
  }
}
