import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { RechargeLogic } from '../shop/RechargeLogic';

/** Whether the second queues for construction and research are open, by a month card or the privilege. */
export function hasSecondQueue(): boolean {
  return RechargeLogic.isMonthCard() || ActivityPrivilegeLogic.inst.m_data.open === 1;
}
