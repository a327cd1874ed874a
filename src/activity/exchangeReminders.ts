import { GameLocalStorage } from '../core/GameLocalStorage';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';

/** Row ids of exchange offers for which the player wants reminders. */
let m_aryExchangeFilterRecord: string[] = [];
let areRead = false;

/** Reads the reminders once the player's id is known, because the id is a part of their storage key. */
export function readReminders(): void {
  if (areRead) return;
  areRead = true;
  m_aryExchangeFilterRecord = splitList(
    GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER),
    ':',
  );
}

export function forgetReminders(): void {
  m_aryExchangeFilterRecord = [];
  areRead = false;
}

/** Whether the player wants a reminder when he can pay for this exchange offer. */
export const isExchangeRecord = (rowId: number | string): boolean => m_aryExchangeFilterRecord.includes(String(rowId));

/** Switches the reminder for an exchange offer on or off. */
export function setExchangeRecord(rowId: number | string, isReminded: boolean): void {
  const others = m_aryExchangeFilterRecord.filter((id) => id !== String(rowId));
  m_aryExchangeFilterRecord = isReminded ? [...others, String(rowId)] : others;
  // Save at once: after a lost connection the reminders are read from the storage again.
  GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER, m_aryExchangeFilterRecord.join(':'));
}
