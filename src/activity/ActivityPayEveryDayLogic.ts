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

  static isFreeTaken(planId: number): boolean {
    return Number(CharData.freeBoxLog[`freebox_${planId}`] ?? 0) > 0;
  }

  static showRedPoint(activity: ActivityInfo): boolean {
    const { today } = payingDays(activity, byPrize);
    if (!today || !activity.mapItem.has(today.id)) return false;
    return today.status === CLAIMABLE || !ActivityPayEveryDayLogic.isFreeTaken(activity.planId);
  }
}
