import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { byPrize, payingDays } from './payingDays';

/** A reward for a small payment every day, and a free box. */
export class ActivityPayEveryDayLogic {
  static receiveLogin(): void {}

  static clearData(): void {
    CharData.freeBoxLog = {};
  }

  /**
   * Id of the free box: the id of the plan's row. Activities set up by operators also have a `planId` of their own,
   * which is not used here.
   */
  static boxOf({ temActivityPlan }: ActivityInfo): number {
    return Number(temActivityPlan.id);
  }

  static isFreeTaken(activity: ActivityInfo): boolean {
    return Number(CharData.freeBoxLog[`freebox_${ActivityPayEveryDayLogic.boxOf(activity)}`] ?? 0) > 0;
  }

  static showRedPoint(activity: ActivityInfo): boolean {
    const { today } = payingDays(activity, byPrize);
    if (!today || !activity.mapItem.has(today.id)) return false;
    return today.status === CLAIMABLE || !ActivityPayEveryDayLogic.isFreeTaken(activity);
  }
}
