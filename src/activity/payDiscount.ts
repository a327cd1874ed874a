import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { type ActivityRow, firstRows } from './activityRows';
import { getDataByPanelID } from './heldActivities';

/** Numbers of the four packs. */
export const PAY_DISCOUNT_STEPS = [1, 2, 3, 4];

/** Table row of a pack. */
export function getPayDiscountTMByIdx(step: number): ActivityRow | undefined {
  const activity = getDataByPanelID(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT);
  return activity ? firstRows(activity)[step - 1] : undefined;
}

/** Whether all four packs are claimed. Then the player can buy the weekly card again before it ends. */
export function getPayDiscountInfo(activity: ActivityInfo): boolean {
  return PAY_DISCOUNT_STEPS.every(
    (step) => activity.mapItem.get(Number(getPayDiscountTMByIdx(step)?.id))?.status === CLAIMED,
  );
}
