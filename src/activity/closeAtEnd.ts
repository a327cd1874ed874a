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
  switch (activity.panel) {
    case ACTIVITY_TAB.ACTIVITY_BINDPHONE: {
      // Only this platform has a reward for players who bind a phone number to their account.
      const hasReward = ManageBasis.SdkProcess.platform === PlatformType.Corvak_Android;
      return !hasReward || CharData.BindPhoneRewards;
    }
    // Sent rows can have other ids than the rows of the table: days are sent by day number.
    case PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN:
    case ACTIVITY_TAB.ACTIVITY_FUND:
      return isEverySentRowClaimed(activity);
    // The server stores this mark when the player has answered the survey.
    case PanelManageIdx.ACTIVITY_DIAOCHA:
      return CharData.checkComRwdSign(`diaocha${activity.planId}`, Marked.EVER);
    // In the browser, the activity also leads to the platform's desktop program, and stays visible.
    case PanelManageIdx.ACTIVITY_WEIDUAN: {
      const isInDesktopProgram = SysGameConfig.ISCANGETWEIDUAN;
      return isInDesktopProgram && isEveryRowClaimed(activity);
    }
    case ACTIVITY_TAB.ACTIVITY_LATELOG:
      return isEveryFreeAndPaidRewardClaimed(activity);
    default:
      return isEveryRowClaimed(activity);
  }
}

/** Whether the player has claimed all rows that the server has sent. False if none has arrived yet. */
function isEverySentRowClaimed({ mapItem }: ActivityInfo): boolean {
  return mapItem.size > 0 && [...mapItem.values()].every(({ status }) => status === CLAIMED);
}

const rowIdsOf = (activity: ActivityInfo) => firstRows(activity, activity.worldLv).map(({ id }) => id);

/** Whether the player has claimed all rows of the activity's table, and all others that the server has sent. */
function isEveryRowClaimed(activity: ActivityInfo): boolean {
  const isClaimed = (id: number) => activity.mapItem.get(id)?.status === CLAIMED;
  return isEverySentRowClaimed(activity) && rowIdsOf(activity).every(isClaimed);
}

/** Whether the player has claimed the free and the paid reward of all rows. Their ids for row 7 are 70 and 71. */
function isEveryFreeAndPaidRewardClaimed(activity: ActivityInfo): boolean {
  const { arySelfRecord: claimedAwards } = activity;
  return rowIdsOf(activity).every((id) => claimedAwards.includes(10 * id) && claimedAwards.includes(10 * id + 1));
}
