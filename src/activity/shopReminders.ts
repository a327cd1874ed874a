import { GameLocalStorage } from '../core/GameLocalStorage';
import { SysGameConfig } from '../core/SysGameConfig';
import type { ActivityInfo } from './ActivityInfo';

// Reminders of the points shop: a red dot when the player has enough points for a good. He can switch the reminder of
// each good off. `customParam` of the activity contains what he has chosen, by row id, and the browser stores it as
// "row:1,row:0,…", with 0 for off.

const keyOf = (activityId: number) => `${activityId}${SysGameConfig.GAME_STORAGE_ACTIVITY_POINTS_SHOP_RED_DOT}`;

/** Reads for which goods of a points shop the player has switched reminders on or off. */
export function loadReminders(activityId: number): Map<number, boolean> {
  const saved = GameLocalStorage.getItem(keyOf(activityId)) ?? '';
  return new Map(
    saved
      .split(',')
      .map((reminder) => reminder.split(':'))
      .filter((parts) => parts.length === 2)
      .map(([row, flag]) => [Number(row), !!Number(flag)]),
  );
}

/** Players are reminded of every good until they switch its reminder off. */
export const isReminded = ({ customParam: reminders }: ActivityInfo, row: number): boolean =>
  reminders?.get(row) ?? true;

/** Switches the reminder of a good on or off. Saves it at once, because a reconnection reads the storage again. */
export function setReminder(activity: ActivityInfo, row: number, isOn: boolean): void {
  const reminders = new Map(activity.customParam).set(row, isOn);
  activity.customParam = reminders;
  const entries = [...reminders].map(([id, isChosen]) => `${id}:${isChosen ? 1 : 0}`);
  GameLocalStorage.setItem(keyOf(activity.activityId), entries.join(','));
}
