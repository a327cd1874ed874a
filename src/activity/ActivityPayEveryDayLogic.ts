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
   * Id under which the free box is claimed: the id of the activity's row in the table `ActivityPlan`. The field
   * `planId` differs if operators have set up the activity.
   */
  static boxOf({ temActivityPlan }: ActivityInfo): number {
    return Number(temActivityPlan.id);
  }

  /** Whether the player has claimed the free box today. */
  static isFreeTaken(activity: ActivityInfo): boolean {
    return Number(CharData.freeBoxLog[`freebox_${ActivityPayEveryDayLogic.boxOf(activity)}`] ?? 0) > 0;
  }

  /** Whether today's reward or the free box can be claimed. */
  static showRedPoint(activity: ActivityInfo): boolean {
    const { today } = payingDays(activity, byPrize);
    if (!today || !activity.mapItem.has(today.id)) return false;
    return today.status === CLAIMABLE || !ActivityPayEveryDayLogic.isFreeTaken(activity);
  }
}
