import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import { CharData } from '../../player/CharData';

/** Whether another player has challenged this player for his office, and the report is still unread. */
export function hasNewReport(): boolean {
  const playerUid = String(CharData.playerUid);
  // Each report begins with "attacker,name,defender,name,time".
  const timesOfAttacks = ManageBasis.CityData.PlayerPosInfo.batReports
    .map((report) => report.split(','))
    .filter(([, , defender]) => defender === playerUid)
    .map(([, , , , time]) => Number(time));
  if (!timesOfAttacks.length) return false;
  const readReports = GameLocalStorage.getJSON<number[]>(SysGameConfig.GAME_STORAGE_OFFICERREPORT_RED_DOT) ?? [];
  return timesOfAttacks.some((time) => !readReports.includes(time));
}
