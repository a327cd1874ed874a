import { ActivityLogic } from '../activity/ActivityLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { cardFactor } from './shopRules';

const SWITCH = 'SHOP_PAYCARD';

/** The share of its prices that a shop asks with a discount card; 1 while the offer does not run or leaves the shop out. */
export function offeredFactor(shopType: number): number {
  const activity = ActivityLogic.inst.getDataByPanelID(PanelManageIdx.ACTIVITY_PAY_CARD);
  return activity && ActivityLogic.inst.isStart(activity.activityId)
    ? cardFactor(TemplateReader.getGameConfig(Setting.SHOPS_FOR_CARDS), shopType)
    : 1;
}

/** Whether the player pays with cards; kept for each account. */
export function usesCards(): boolean {
  return ComFunConfig.LoadLocalUserData(SWITCH) === true;
}

export function useCards(on: boolean): void {
  ComFunConfig.SaveLocalUserData(SWITCH, on);
}
