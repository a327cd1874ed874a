import {
  type EventRow,
  Notice,
  type EventInfo,
  type ListedEvent,
  OPEN_NOW,
  infoBeforeStart,
  fill,
  leftUntil,
} from './eventInfo';
import { TimeUtil } from '../core/TimeUtil';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { DynastyLogic } from '../court/DynastyLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';

// What the event dialog shows in its list for a war. A war has a fight, after which its results can be seen for some
// time.

/** Times of a war: the fight lasts from `start` to `end`, and the results are shown until `closes`. */
interface WarTimes {
  start: number;
  end: number;
  closes: number;
  /** Whether there are no opponents, so that no fight takes place. */
  isEmpty: boolean;
}

export function warTimesOf({ inst }: typeof DynastyLogic | typeof FourServerWarLogic, closes: number): WarTimes {
  const groups: readonly (readonly unknown[])[] = inst.m_data.aryGroup;
  const isEmpty = !groups.length || (groups.length === 1 && groups[0].length === 1);
  return { start: inst.getStarTime(), end: inst.getEndTime(), closes, isEmpty };
}

/** Time at which a war opens next. After the fight, that is the time at which its results close. */
export function nextOfWar({ start, end, closes, isEmpty }: WarTimes, now: number): number {
  if (isEmpty || (now >= start && now < end)) return OPEN_NOW;
  return now < start ? start : closes;
}

/** What the list shows for a war: when it begins, how long the fight lasts, then how long the results can be seen. */
export function warInfo(row: EventRow, now: number, isNext: boolean, war: WarTimes): EventInfo {
  const { start, end, closes, isEmpty } = war;
  if (isEmpty || now >= end) return { state: Notice.ENDS, text: fill(row.end, leftUntil(closes, now)) };
  if (now >= start) return { state: Notice.RUNS, text: fill(row.now, leftUntil(end, now)) };
  const otherDayText = fill(row.showTime, TimeUtil.getTimeDiffDay(start, now));
  return infoBeforeStart(row, { start, now, isNext, todayText: row.today, otherDayText });
}

const listedWar = (war: WarTimes): Required<Pick<ListedEvent, 'opensAt' | 'info'>> => ({
  opensAt: (_row, now) => nextOfWar(war, now),
  info: (row, now, isNext) => warInfo(row, now, isNext, war),
});

/**
 * What the list of events shows for a king war: when it opens next, and its state. While no war is announced, the list
 * shows what `whenNoWar` returns.
 */
export function listedKingWar(
  type: ActivityDefineType,
  whenNoWar: Required<Pick<ListedEvent, 'opensAt' | 'info'>>,
): ListedEvent {
  const currentEntry = () => {
    const war = ActivityLogic.inst.getDataByDefineType(type);
    return war ? listedWar(warTimesOf(DynastyLogic, war.endTime)) : whenNoWar;
  };
  return {
    hasNews: () => DynastyLogic.isShowRedDot(),
    opensAt: (row, now) => currentEntry().opensAt(row, now),
    info: (row, now, isNext) => currentEntry().info(row, now, isNext),
  };
}
