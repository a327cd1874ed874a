import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { CharData } from '../player/CharData';
import { Marked } from '../core/Marked';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { firstRows } from './activityRows';

/**
 * Whether the player has finished an activity, so that it can be hidden. Most activities are finished when the rewards
 * of all rows are claimed.
 */
export function isAllDone(activity: ActivityInfo): boolean {
  const { mapItem, arySelfRecord: claimedAwards } = activity;
  // An activity whose rows have not arrived yet is not finished.
  const isEverySentRowClaimed = mapItem.size > 0 && [...mapItem.values()].every(({ status }) => status === CLAIMED);
  const rowIds = () => firstRows(activity, activity.worldLv).map(({ id }) => id);
  const isEveryRowClaimed = () => isEverySentRowClaimed && rowIds().every((id) => mapItem.get(id)?.status === CLAIMED);
  switch (activity.panel) {
    case ACTIVITY_TAB.ACTIVITY_BINDPHONE: {
      const hasReward = ManageBasis.SdkProcess?.platform === PlatformType.Corvak_Android;
      return !hasReward || CharData.BindPhoneRewards;
    }
    // Sent rows can have other ids than the rows of the table: days are sent by day number.
    case PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN:
    case ACTIVITY_TAB.ACTIVITY_FUND:
      return isEverySentRowClaimed;
    // The server stores this mark when the player has answered the survey.
    case PanelManageIdx.ACTIVITY_DIAOCHA:
      return CharData.checkComRwdSign(`diaocha${activity.planId}`, Marked.EVER);
    // In the browser, the activity also leads to the platform's desktop program, and stays visible.
    case PanelManageIdx.ACTIVITY_WEIDUAN:
      return isEveryRowClaimed() && SysGameConfig.ISCANGETWEIDUAN;
    // The ids of claimed awards are ten times the row id, plus 1 for the paid reward.
    case ACTIVITY_TAB.ACTIVITY_LATELOG:
      return rowIds().every((id) => claimedAwards.includes(10 * id) && claimedAwards.includes(10 * id + 1));
    default:
      return isEveryRowClaimed();
  }
}
