import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { byPrize, payingDays } from './payingDays';

/** A small payment every day, and a box that is free. */
export class ActivityPayEveryDayLogic {
  static receiveLogin(): void {}

  static clearData(): void {
    CharData.freeBoxLog = {};
  }

  /** The box belongs to the plan. Runs set up by operators have a number of their own besides. */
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
