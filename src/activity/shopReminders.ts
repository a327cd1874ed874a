import { GameLocalStorage } from '../core/GameLocalStorage';
import { SysGameConfig } from '../core/SysGameConfig';

// Reminders for the goods of the points shop, by row id. The browser stores them as "row:1,row:0,…", with 0 for a
// reminder that the player has switched off.

const keyOf = (activityId: number) => `${activityId}${SysGameConfig.GAME_STORAGE_ACTIVITY_POINTS_SHOP_RED_DOT}`;

/**
 * Reads for which goods of a points shop the player has switched reminders on or off, by row id. The browser stores
 * them as "row:1,row:0,…".
 */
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

export function saveReminders(activityId: number, reminders: ReadonlyMap<number, boolean>): void {
  const entries = [...reminders].map(([row, isOn]) => `${row}:${isOn ? 1 : 0}`);
  GameLocalStorage.setItem(keyOf(activityId), entries.join(','));
}
