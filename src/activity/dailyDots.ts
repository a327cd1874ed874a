import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { allActivities, getData } from './heldActivities';

// Some activities have a red dot every day, until the player opens the activity (`isShowRedDot`). The browser stores
// which ones he has opened today, as "time:id,id,".

/** Called when a new day begins. */
export function showDailyDots(): void {
  for (const activity of allActivities()) activity.isShowRedDot = true;
  GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_ACTIVITY_RED_DOT, '');
}

/**
 * Called when the player opens an activity: hides its daily red dot for today, and stores the time for activities that
 * open automatically once a day.
 */
export function openActionWnd(activityId: number): void {
  const timesKey = SysGameConfig.GAME_STORAGE_ACTIVITY_POP_TIME;
  const lastOpened = GameLocalStorage.getJSON<Record<string, number>>(timesKey);
  GameLocalStorage.setJSON(timesKey, { ...lastOpened, [activityId]: TimeUtil.curStimeStamp });

  const activity = getData(activityId);
  const showsDailyDot = activity && hasDailyDot(activity) && activity.isShowRedDot;
  if (!showsDailyDot) return;
  activity.isShowRedDot = false;
  const openedToday = allActivities()
    .filter((other) => hasDailyDot(other) && !other.isShowRedDot)
    .map((other) => `${other.activityId},`);
  // "time:id,id,": `hideSeenDots` reads this after the next login.
  const text = `${Math.floor(CharData.time)}:${openedToday.join('')}`;
  GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_ACTIVITY_RED_DOT, text);
  GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
}

/** Called when an activity was received: hides the red dots of activities that the player has already opened today. */
export function hideSeenDots(): void {
  const key = SysGameConfig.GAME_STORAGE_ACTIVITY_RED_DOT;
  const text = GameLocalStorage.getItem(key);
  if (!text) return;
  // `openActionWnd` has stored "time:id,id,".
  const parts = text.split(':');
  const [savedAt, ids] = parts;
  const isFromToday = parts.length === 2 && !CharData.isDayReset(Number(savedAt));
  if (!isFromToday) {
    GameLocalStorage.setItem(key, '');
    return;
  }

  const openedToday = ids.split(',');
  for (const activity of allActivities()) {
    if (hasDailyDot(activity) && openedToday.includes(String(activity.activityId))) activity.isShowRedDot = false;
  }
}

/** Whether the activity has a red dot every day, until the player opens the activity. */
function hasDailyDot({ temActivityPlan }: ActivityInfo): boolean {
  return Number(temActivityPlan?.dailyred) === 1;
}
