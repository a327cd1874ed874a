import { settlesAt, spanOf } from '../activity/rankings/openRankTimes';
import { onlineTime } from '../activity/timeLeft';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { firstRows } from '../activity/activityRows';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TimeUtil } from '../core/TimeUtil';

const STATUS_TAKEN = 2;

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
  if (type === ActivityDefineType.ACTIVITY_MERGESERVER_HAPPY) {
    const ranking = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.ACTIVITY_MERGESERVER_RANK);
    return ranking ? nextRanking(activity, ranking, now) : 0;
  }
  if (panelid === PanelManageIdx.ACTIVITY_RANK) return nextRanking(activity, activity, now);
  return activity.endTime > 0 ? activity.endTime - now : 0;
}

function nextOnlineReward(activity: ActivityInfo, now: number): number {
  for (const row of firstRows<TimedRow>(activity)) {
    const state = activity.mapItem.get(Number(row.id))?.status;
    if (state === undefined || state === STATUS_TAKEN) continue;
    const needed = Number(row.onlinetime);
    if (state !== 0 || needed < 0) return 0;
    return needed - onlineTime(activity, now);
  }
  return 0;
}

function nextRanking(activity: ActivityInfo, ranking: ActivityInfo, now: number): number {
  const settled = firstRows<TimedRow>(ranking)
    .filter((row) => Number(row.num) !== 1)
    .map((row) => settlesAt({ rankopen: Number(row.rankopen), time: Number(row.time) }, spanOf(ranking)));
  return Math.min(activity.endTime, ...settled.filter((time) => time > now)) - now;
}
