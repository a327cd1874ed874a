import { isOpenLimitedTimeGift } from '../activity/activityDots';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { CharData } from '../player/CharData';
import { CustomerServiceLogic } from '../platform/CustomerServiceLogic';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { FunctionManage } from '../core/FunctionManage';
import type { FunctionRow } from '../core/functionTargets';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { SysGameConfig } from '../core/SysGameConfig';
import { TAVO_PLATFORMS } from '../core/PlatformType';
import { TriggerGiftLogic } from '../shop/gifts/TriggerGiftLogic';
import { TriggerShopLogic } from '../shop/TriggerShopLogic';
import { KingMissionPlan } from '../events/KingMissionPlan';

// Which game features have an icon on the main interface now.

/** Windows that list several activities, and the activities that they list. */
const PAGES_OF_WINDOWS: Partial<Record<F, ActivityShowType>> = {
  [F.ACTIVITY]: ActivityShowType.ACTIVITY,
  [F.WELFARE]: ActivityShowType.WELFARE,
  [F.ACTIVITY7]: ActivityShowType.ACTIVITY7,
  [F.ACTIVITY8]: ActivityShowType.ACTIVITY8,
  [F.ACTIVITY9]: ActivityShowType.ACTIVITY9,
};

/** Whether the game feature has no icon at the moment, because it has nothing to show. */
export const isContinueFun = (id: number): boolean => !hasSomethingToShow(id as F);

/**
 * Most game features always have something to show. Others need a running event, an open offer or an unclaimed gift.
 */
function hasSomethingToShow(id: F): boolean {
  const listedActivities = PAGES_OF_WINDOWS[id];
  if (listedActivities !== undefined) return ActivityLogic.inst.getActionList(listedActivities).length > 0;
  switch (id) {
    case F.TEMPLE_DRUM:
      // The icon leads the player to his first drum.
      return CharData.m_DrumLv === 0;
    case F.TRIGGERGIFT:
      return TriggerGiftLogic.inst.m_aryItem.length > 0;
    case F.INSTANCE_XB_SHOP:
      // Despite its name, `getIsOpenTimesShop` returns true if no shop is open.
      return !TriggerShopLogic.inst.getIsOpenTimesShop();
    case F.NPC_COUNTER_ATTACK:
      return NpcCounterattackLogic.inst.isStart();
    case F.ACTIVITY_RECRUIT_GIFT:
      return isOpenLimitedTimeGift();
    case F.DYNASTY_HEGMONY2:
      return FourServerWarLogic.inst.isOpen();
    case F.WELL_COMMENT_GIFT:
      // The icon appears after the window that asks for a rating, until the player has claimed the gift.
      return (
        GameLocalStorage.getItem('ComWellCommentShow') === 'true' && !CharData.checkComRwdSign('guideUserRatings', 0)
      );
    case F.KING_MISSION:
      return KingMissionPlan.isOn();
    case F.CUSTOMER_SERVICE:
      return CustomerServiceLogic.isShow();
    default:
      return true;
  }
}

/**
 * Whether the game feature has an icon now. The gifts for following the game and for binding a phone have one only in
 * the apps of one publisher, until the player has claimed both.
 */
export function isFunctionShown({ id }: FunctionRow): boolean {
  if (!FunctionManage.inst.IsOpen(id) || isContinueFun(id)) return false;
  if (id !== F.FOLLOW_QUILLO_GET_GIFTS) return true;
  const { FollowGifts: hasFollowGift, BindPhoneRewards: hasPhoneGift } = CharData;
  const hasAllGifts = hasFollowGift && hasPhoneGift;
  return (
    !hasAllGifts &&
    SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC &&
    TAVO_PLATFORMS.includes(ManageBasis.SdkProcess.platform)
  );
}
