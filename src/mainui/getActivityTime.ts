import { settlesAt, spanOf } from '../activity/rankings/openRankTimes';
import { onlineTime } from '../activity/timeLeft';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { firstRows } from '../activity/activityRows';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TimeUtil } from '../core/TimeUtil';

const STATUS_NOT_REACHED = 0;
const STATUS_TAKEN = 2;
/** Value of `num` for rankings that their window does not show. */
const NOT_SHOWN = 1;

interface TimedRow {
  id: number;
  num?: number;
  onlinetime?: number;
  rankopen?: number;
  time?: number;
}

/** Seconds until the next change in an activity, for example its begin, a reward or its end. 0 for none. */
export function getActivityTime(activity: ActivityInfo): number {
  const now = TimeUtil.curStimeStamp;
  if (now < activity.startTime) return activity.startTime - now;
  const { panelid, type } = activity.temActivityDefine;
  if (panelid === PanelManageIdx.ACTIVITY_ONLINE_REWARD) return nextOnlineReward(activity, now);
  const isServerMerge = type === ActivityDefineType.ACTIVITY_MERGESERVER_HAPPY;
  if (isServerMerge) return nextRankingOfMerge(activity, now);
  if (panelid === PanelManageIdx.ACTIVITY_RANK) return nextRanking(activity, activity, now);
  return activity.endTime > 0 ? activity.endTime - now : 0;
}

/** The celebration after a merge of two servers has rankings, which are an activity of their own. */
function nextRankingOfMerge(celebration: ActivityInfo, now: number): number {
  const rankings = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.ACTIVITY_MERGESERVER_RANK);
  return rankings ? nextRanking(celebration, rankings, now) : 0;
}

/** Seconds until the player has been online long enough for the next reward. 0 if he can claim one already. */
function nextOnlineReward(activity: ActivityInfo, now: number): number {
  for (const reward of firstRows<TimedRow>(activity)) {
    const status = activity.mapItem.get(Number(reward.id))?.status;
    if (status === undefined || status === STATUS_TAKEN) continue;
    const neededSeconds = Number(reward.onlinetime);
    // A negative time marks rewards that the player can claim at once.
    const needsNoTime = neededSeconds < 0;
    const isClaimable = status !== STATUS_NOT_REACHED || needsNoTime;
    if (isClaimable) return 0;
    return neededSeconds - onlineTime(activity, now);
  }
  return 0;
}

/** Seconds until the next ranking is settled and its rewards are paid, or until the activity ends. */
function nextRanking(activity: ActivityInfo, ranking: ActivityInfo, now: number): number {
  const settlingTimes = firstRows<TimedRow>(ranking)
    .filter((row) => Number(row.num) !== NOT_SHOWN)
    .map((row) => settlesAt({ rankopen: Number(row.rankopen), time: Number(row.time) }, spanOf(ranking)));
  return Math.min(activity.endTime, ...settlingTimes.filter((time) => time > now)) - now;
}
