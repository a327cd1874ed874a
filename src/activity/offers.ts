import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { CharData } from '../player/CharData';
import { type ActivityInfo, STATUS_RUNNING } from './ActivityInfo';
import { ActivityLogic } from './ActivityLogic';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { giftTabs } from './giftPacks';

const bought = (activity: ActivityInfo): boolean => (activity.mapOtherInfo.buyTime ?? 0) >= CharData.time;
const held = (tab: number, test: (activity: ActivityInfo) => boolean) => (): boolean => {
  const activity = ActivityLogic.inst.getDataByPanelID(tab);
  return activity?.status === STATUS_RUNNING && test(activity);
};

/** Panels with offers, and whether these are worth showing to a player who needs to recharge. */
export const activityOffers: readonly [panel: number, worthShowing: () => boolean][] = [
  [ACTIVITY_TAB.ACTIVITY_PRIVILEGE, () => !ActivityPrivilegeLogic.inst.m_data.open],
  [ACTIVITY_TAB.ACTIVITY_GIFT, held(ACTIVITY_TAB.ACTIVITY_GIFT, (activity) => giftTabs(activity).length > 1)],
  [ACTIVITY_TAB.ACTIVITY_DOUBLEPAY, held(ACTIVITY_TAB.ACTIVITY_DOUBLEPAY, () => true)],
  [
    ACTIVITY_TAB.ACTIVITY_FUND,
    held(ACTIVITY_TAB.ACTIVITY_FUND, ({ mapOtherInfo }) => !mapOtherInfo.fund1 || !mapOtherInfo.fund2),
  ],
  [
    ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT,
    held(
      ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT,
      (activity) => !bought(activity) || ActivityLogic.getPayDiscountInfo(activity),
    ),
  ],
  [
    ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE,
    held(
      ACTIVITY_TAB.ACTIVITY_RECHARGE_REBATE,
      (activity) => !bought(activity) && activity.mapItem.get(activity.mapOtherInfo.buyId)?.status === 0,
    ),
  ],
];
