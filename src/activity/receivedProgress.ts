import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { splitList } from '../core/splitList';
import { TaskStatus } from '../core/TaskStatus';
import type { Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityInfo, rewardsByRow } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { grantedReward } from './grantedRewards';
import { getData } from './heldActivities';
import { updateActionBuyState } from './offersLeft';
import { notifyChange, removeActivity } from './receivedActivities';
import { isSpot } from './treasureGround';

/** Ids in the table `ActivityDefine` of the activities whose rows are reported to the analytics as tasks. */
const REPORTED_AS_TASKS = [100, 6, 57, 60, 109];

/** Receives the player's progress in all rows of an activity. */
export function recvGetActivityInfo(reply: Reply<'ProtoActivity_ActivityGetActivityInfoReq'>): void {
  const activity = getData(reply.activityId);
  if (!activity) return;
  activity.storeRows(reply);
  removeActivity(reply.activityId);
  notifyChange(reply.activityId);
}

/**
 * Receives the player's new progress in an activity, and shows the rewards that he has just claimed. When the push
 * arrives, the activity may have ended.
 */
export function recvUpdateActivityItem(push: Reply<'ProtoActivity_ActivityUpdateItemReq'>): void {
  const { activityId, awardIds: claimedRows } = push;
  const activity = getData(activityId);
  if (activity) storeProgress(activity, push);
  if (claimedRows) showReward(activityId, claimedRows, rewardsByRow(push.tempStr.rewards));
  if (activity) removeActivity(activityId);
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
  if (activity) updateActionBuyState(activityId);
}

/** Stores the rows, counters, records and texts that have changed. */
function storeProgress(activity: ActivityInfo, push: Reply<'ProtoActivity_ActivityUpdateItemReq'>): void {
  for (const [id, progress] of Object.entries(push.detailInfos)) {
    reportIfReached(activity, Number(id), progress.status);
    activity.storeRow(Number(id), progress);
  }
  for (const id of push.delIds) activity.mapItem.delete(id);
  Object.assign(activity.mapOtherInfo, push.otherInfo);
  activity.addRecords(push.selfRecord);
  activity.storeTexts(push.tempStr);
}

/** Reports to the analytics that the player has reached the goal of a row, in activities that count as tasks. */
function reportIfReached({ mapItem, temActivityDefine: define }: ActivityInfo, row: number, status: number) {
  const existing = mapItem.get(row);
  const isReachedNow = existing && status === CLAIMABLE && existing.status !== CLAIMABLE;
  if (isReachedNow && REPORTED_AS_TASKS.includes(define?.id))
    ManageBasis.DataStatistics.TaskUpload(define.name, String(row), TaskStatus.COMPLETED);
}

/**
 * Shows the rewards of rows that were just claimed, unless an open window shows them itself. If the activity has
 * already ended, its rows are gone and `rewards` holds their rewards by row id.
 */
function showReward(activityId: number, rowIds: string, rewards: ReadonlyMap<number, string> = new Map()): void {
  const activity = getData(activityId);
  const ids = splitList(rowIds).map(Number);
  const isTreasureHunt = activity?.panel === ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION;
  if (isTreasureHunt && isSpot(ids[0])) return showTreasure(activity, ids[0]);
  const rewardOf = (id: number) => (activity ? grantedReward(activity, id) : rewards.get(id));
  showRewards(ids.map(rewardOf).filter(Boolean).join(','));
}

/** Shows what the player has dug up at a spot. If the page of the treasure hunt is open, the page shows it itself. */
function showTreasure(hunt: ActivityInfo, mapId: number): void {
  const isShownByPage = GameEventManager.event(GameEventType.ACTIVITY_TREASURE_UPDATE, [{ mapId }]);
  const prizeRow = Number(hunt.mapItem.get(mapId)?.proc);
  if (!isShownByPage) showRewards(grantedReward(hunt, prizeRow));
}

/** Shows the prizes that the player has drawn. `recruitIds` are their rows. */
export function recvRecruit({ activityId, recruitIds }: Reply<'ProtoActivity_ActivityRecruitReq'>): void {
  const activity = getData(activityId);
  if (!activity) return;
  activity.addRecords(recruitIds);
  const strIdx = recruitIds.join(',');
  const isShownByWindow = GameEventManager.event(GameEventType.ACTIVITY_RECRUIT, [{ activityId, strIdx }]);
  if (!isShownByWindow) showReward(activityId, strIdx);
  notifyChange(activityId);
}
