import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { cardFactor } from '../shopRules';

const SWITCH = 'SHOP_PAYCARD';

/** Price factor of a shop for payments with discount cards; 1 if the offer is not running or excludes the shop. */
export function offeredFactor(shopType: number): number {
  const activity = ActivityLogic.inst.getDataByPanelID(PanelManageIdx.ACTIVITY_PAY_CARD);
  return activity && ActivityLogic.inst.isStart(activity.activityId)
    ? cardFactor(TemplateReader.getGameConfig(Setting.SHOPS_FOR_CARDS), shopType)
    : 1;
}

/** Whether the player can pay in this shop with discount cards now. */
export const acceptsCards = (shopType: number): boolean => offeredFactor(shopType) !== 1;

/** Whether the player has chosen to pay with discount cards (items that lower the price). Saved for each account. */
export function usesCards(): boolean {
  return ComFunConfig.LoadLocalUserData(SWITCH) === true;
}

export function useCards(on: boolean): void {
  ComFunConfig.SaveLocalUserData(SWITCH, on);
}
