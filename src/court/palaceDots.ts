import { GameLocalStorage } from '../core/GameLocalStorage';
import { SysGameConfig } from '../core/SysGameConfig';
import { TimeUtil } from '../core/TimeUtil';
import { DAY } from '../core/day';
import { CharData } from '../player/CharData';
import { newsSince } from './courtNews';
import { MinisterLogic } from './MinisterLogic';
import { kingsLegion } from './kingsLegion';
import { PalaceData } from './PalaceData';

// Reminders of the palace: what the king has to do, and what the player can do or has not seen.

const MORNING_HOUR = 5;

/** Whether a post at court is vacant and the king has not looked at the posts since the last 5:00 in the morning. */
export function isShowRedDot_Minister(): boolean {
  const { inst } = MinisterLogic;
  const lastSeen = Number(GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_PALACE_MINISTER_VIEW_TIME));
  const hasVacantPost = [...inst.m_mapData.values()].some(({ playerUID }) => !playerUID);
  return inst.isKing() && hasVacantPost && lastSeen < lastMorning(TimeUtil.curStimeStamp);
}

/** Whether the king has to fill a post, or the player has not paid his respects to the king today. */
export function IsShowVisitRed(): boolean {
  if (isShowRedDot_Minister()) return true;
  const legion = kingsLegion();
  const hasOtherKing = !!legion && legion.leaderUid !== CharData.playerUid;
  return hasOtherKing && !PalaceData.inst.IsFlag;
}

/**
 * Whether the court's log has news that the player has not seen. Entries from before the first call count as seen.
 */
export function isShowGTPop(): boolean {
  const key = SysGameConfig.GAME_STORAGE_PALACE_POP_VIEW_TIME;
  const seen = GameLocalStorage.getItem(key);
  if (seen === null) GameLocalStorage.setItem(key, Math.floor(CharData.time));
  return newsSince(Number(seen ?? CharData.time)).length > 0;
}

/** Time of the most recent 5:00 in the morning, in seconds. */
const lastMorning = (now: number): number => {
  const morning = TimeUtil.getAppointTime(now, MORNING_HOUR);
  return morning > now ? morning - DAY : morning;
};
