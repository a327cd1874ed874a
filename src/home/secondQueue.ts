import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { RechargeLogic } from '../shop/RechargeLogic';

/** A month card or the privilege opens the second queue of builders and of scholars. */
export function hasSecondQueue(): boolean {
  return RechargeLogic.isMonthCard() || ActivityPrivilegeLogic.inst.m_data.open === 1;
}
