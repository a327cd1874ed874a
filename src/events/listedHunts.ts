import { type EventRow, Notice, type EventInfo, OPEN_NOW, infoBeforeStart, fill, leftUntil } from './eventInfo';
import { ComFunConfig } from '../core/ComFunConfig';
import { TimeUtil } from '../core/TimeUtil';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { GodHeroLogic } from './GodHeroLogic';
import { nextBoxes } from './legendCountdowns';

// What the list of events shows for the weekly hunt for legendary heroes, and for the daily boxes on the field map.

export const weeklyHunt = () => ActivityLogic.inst.getDataByDefineType(ActivityDefineType.GOD_HERO);

/** Next change of the weekly hunt for legendary heroes: its start or, while it runs, its end. */
export function huntTime(_row: EventRow, now: number): number {
  const activity = weeklyHunt();
  if (!activity) return OPEN_NOW;
  return now < activity.startTime ? activity.startTime : activity.endTime;
}

/** What the list shows for the weekly hunt: when it begins, then when it ends. `row` has a text for each case. */
export function huntInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const activity = weeklyHunt();
  if (!activity) return { state: Notice.ANOTHER_DAY, text: '' };
  const { startTime: start, endTime: end } = activity;
  // 0 after the end.
  const timeToEnd = leftUntil(end, now);
  if (now >= end) return { state: Notice.ENDS, text: fill(row.end, timeToEnd) };
  if (now >= start) return { state: Notice.RUNS, text: fill(row.now, timeToEnd) };
  const todayText = fill(row.today, leftUntil(start, now));
  const otherDayText = fill(row.showTime, TimeUtil.getTimeDiffDay(start, now));
  return infoBeforeStart(row, { start, now, isNext, todayText, otherDayText });
}

/** What the list shows for the daily boxes: that they are there, or when the next ones appear. */
export function boxesInfo(row: EventRow, now: number): EventInfo {
  return GodHeroLogic.GodBox.length
    ? { state: Notice.RUNS, text: row.now }
    : { state: Notice.NEXT, text: fill(row.wait, ComFunConfig.frameTime(nextBoxes(now) - now)) };
}
