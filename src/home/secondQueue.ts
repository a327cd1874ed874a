import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { RechargeLogic } from '../shop/recharge/RechargeLogic';

/**
 * Whether the month card or the privilege card (paid subscriptions) opens the second queues for construction and
 * research.
 */
export function hasSecondQueue(): boolean {
  return RechargeLogic.isMonthCard() || ActivityPrivilegeLogic.inst.m_data.open === 1;
}
