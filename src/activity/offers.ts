/*
 * Pairs panels with checks that tell whether each still has something to offer. The checks are
 * functions, so they read the player's state when they are called, not when the list is built.
 * Apart from the privilege panel, which asks its own logic, they all pass through `ifRunning`.
 */
import { getPayDiscountInfo } from './payDiscount';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { CharData } from '../player/CharData';
import { type ActivityInfo, STATUS_RUNNING } from './ActivityInfo';
import { ActivityLogic } from './ActivityLogic';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { giftTabs } from './giftPacks';

/**
 * `buyTime` is the last second at which the card counts: at time 1000, a value of 1000 is still
 * active and 999 is not. A missing value counts as 0, thus as run out.
 */
const isCardActive = (activity: ActivityInfo): boolean => (activity.mapOtherInfo.buyTime ?? 0) >= CharData.time;
const ifRunning = (tab: number, test: (activity: ActivityInfo) => boolean) => (): boolean => {
  const activity = ActivityLogic.inst.getDataByPanelID(tab);
  // Without an activity the comparison is already false, so `test` can rely on a running activity.
  return activity?.status === STATUS_RUNNING && test(activity);
};

/**
 * Panels that are offered to a player who needs to recharge. Each is offered only while `worthShowing` returns true.
 */
export const activityOffers: readonly [panel: number, worthShowing: () => boolean][] = [
  [ACTIVITY_TAB.ACTIVITY_PRIVILEGE, () => !ActivityPrivilegeLogic.inst.m_data.open],
  [ACTIVITY_TAB.ACTIVITY_GIFT, ifRunning(ACTIVITY_TAB.ACTIVITY_GIFT, (activity) => giftTabs(activity).length > 1)],
  [ACTIVITY_TAB.ACTIVITY_DOUBLEPAY, ifRunning(ACTIVITY_TAB.ACTIVITY_DOUBLEPAY, () => true)],
  [
    ACTIVITY_TAB.ACTIVITY_FUND,
    ifRunning(ACTIVITY_TAB.ACTIVITY_FUND, ({ mapOtherInfo }) => !mapOtherInfo.fund1 || !mapOtherInfo.fund2),
  ],
  [
    ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT,
    ifRunning(
      ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT,
      (activity) => !isCardActive(activity) || getPayDiscountInfo(activity),
    ),
  ],
  [
    ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE,
    ifRunning(
      ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE,
      (activity) => !isCardActive(activity) && activity.mapItem.get(activity.mapOtherInfo.buyId)?.status === 0,
    ),
  ],
];
