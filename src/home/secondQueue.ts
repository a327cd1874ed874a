import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { RechargeLogic } from '../shop/RechargeLogic';

/**
 * Whether the month card (a paid subscription) or the privilege opens the second queues for construction and research.
 */
export function hasSecondQueue(): boolean {
  return RechargeLogic.isMonthCard() || ActivityPrivilegeLogic.inst.m_data.open === 1;
}
