import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { SysGameConfig } from '../core/SysGameConfig';
import { CharData } from '../player/CharData';
import { Marked } from '../player/Marked';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { firstRows } from './activityRows';

/** Whether the player has finished everything in an activity. */
export function isAllDone(activity: ActivityInfo): boolean {
  const { mapItem, arySelfRecord } = activity;
  // An activity whose rows have not arrived yet is not finished.
  const isEverySentRowClaimed = mapItem.size > 0 && [...mapItem.values()].every(({ status }) => status === CLAIMED);
  const ids = () => firstRows(activity, activity.worldLv).map(({ id }) => id);
  const isEveryRowClaimed = () => isEverySentRowClaimed && ids().every((id) => mapItem.get(id)?.status === CLAIMED);
  switch (activity.panel) {
    case ACTIVITY_TAB.ACTIVITY_BINDPHONE:
      return ManageBasis.SdkProcess?.platform !== PlatformType.Corvak_Android || CharData.BindPhoneRewards;
    case PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN:
    case ACTIVITY_TAB.ACTIVITY_FUND:
      return isEverySentRowClaimed;
    case PanelManageIdx.ACTIVITY_DIAOCHA:
      return CharData.checkComRwdSign(`diaocha${activity.planId}`, Marked.EVER);
    case PanelManageIdx.ACTIVITY_WEIDUAN:
      return isEveryRowClaimed() && SysGameConfig.ISCANGETWEIDUAN;
    case ACTIVITY_TAB.ACTIVITY_LATELOG:
      return ids().every((id) => arySelfRecord.includes(10 * id) && arySelfRecord.includes(10 * id + 1));
    default:
      return isEveryRowClaimed();
  }
}
