import { getLeftTimesAct } from '../activity/runningActivities';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { TimeUtil } from '../core/TimeUtil';
import { HOUR } from '../core/day';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { TriggerGiftLogic } from '../shop/gifts/TriggerGiftLogic';
import { TriggerShopLogic } from '../shop/TriggerShopLogic';
import { IconList } from './IconList';
import { getActivityTime } from './getActivityTime';
import type { Entry } from './iconEntry';
import { KingMissionPlan } from '../events/KingMissionPlan';

// Countdowns on the icons in the upper right corner: how long an event still lasts, or when it begins.

const D = ActivityDefineType;

/** Folders whose icons move out of the folder in the last hour before their event begins or ends. */
const TIMED_FOLDERS: number[] = [IconList.CONTESTS, IconList.FESTIVALS];

/** Whether a timed event begins or ends within an hour. Its icon is then shown outside its folder. */
export function beginsOrEndsSoon(entry: Entry): boolean {
  const seconds = TIMED_FOLDERS.includes(entry.list) ? secondsLeft(entry) : 0;
  return seconds > 0 && seconds < HOUR;
}

/** Seconds until an event begins or ends, for the countdown on its icon. 0 for icons without a countdown. */
export function secondsLeft({ row: feature, activity }: Entry): number {
  if (feature) return secondsLeftOfFeature(feature.id);
  // The icon that announces the hunt for legendary heroes has no countdown.
  const hasCountdown = activity && activity.temActivityDefine.type !== D.GOD_HERO;
  return hasCountdown ? getActivityTime(activity) : 0;
}

/** Seconds until the game feature closes, or until the war of four servers begins. 0: the icon has no countdown. */
function secondsLeftOfFeature(id: F): number {
  const now = TimeUtil.curStimeStamp;
  const fourServerWar = FourServerWarLogic.inst;
  switch (id) {
    case F.TRIGGERGIFT:
      return TriggerGiftLogic.inst.getLeftTimesShortest();
    case F.INSTANCE_XB_SHOP:
      return TriggerShopLogic.inst.getLeftTimesShortest();
    case F.ACTIVITY_TPCW:
      return getLeftTimesAct(D.ACTIVITY_TPCW);
    case F.KING_MISSION:
      return KingMissionPlan.endTime() - now;
    case F.DYNASTY_HEGMONY2:
      return (isFourServerWarOn() ? fourServerWar.getEndTime() : fourServerWar.getStarTime()) - now;
    default:
      return 0;
  }
}

export function isFourServerWarOn(): boolean {
  const war = FourServerWarLogic.inst;
  return TimeUtil.curStimeStamp >= war.getStarTime() && TimeUtil.curStimeStamp < war.getEndTime();
}
