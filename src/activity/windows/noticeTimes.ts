import { CharData } from '../../player/CharData';
import { FourServerWarLogic } from '../../pvp/season/FourServerWarLogic';
import { isDue, type Notice } from '../openingChecks';

// Until when a notice of an event is shown. `startTime` is the server time at which the event begins or has begun; 0 if
// the notice has no countdown.

// Ids of notices
export const WAR_IS_COMING = 9260001;
export const WAR_IS_ON = 9260002;

/** Seconds until the event ends, or until a war begins that is only announced. */
export function timeLeftOf({ id, timeLast }: Notice, startTime: number): number {
  const war = FourServerWarLogic.inst;
  if (id === WAR_IS_COMING) return war.getStarTime() - CharData.time;
  if (id === WAR_IS_ON) return war.getEndTime() - CharData.time;
  return startTime + timeLast - CharData.time;
}

export function isNoticeOver(notice: Notice, startTime: number): boolean {
  // Notices for auctions and sieges have no start time: `isDue` checks whether their event is over.
  if (!startTime) return !!notice.OpenFun && !isDue(notice);
  return timeLeftOf(notice, startTime) < 0;
}
