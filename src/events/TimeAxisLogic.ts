import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { timesOf } from './eventTimes';
import { ENDLESS, type TimeAxisItem } from './TimeAxisItem';

type Row = RowOf<'Calendar'>;

const DAYS_SHOWN = 7;

/**
 * Calendar with seven days, which begin with yesterday. `updateData` fills it: `timesOf` returns when an event runs, and
 * `addData` adds a bar to the row of the event for each of these times.
 */
export class TimeAxisLogic {
  /** The events of the calendar with their bars, by id. */
  static m_mapMap = new Map<number, TimeAxisItem>();
  /** First and last second of the calendar. */
  static m_tStar = 0;
  static m_tEnd = 0;
  /** Day of the week today, and on the first day of the calendar. */
  static m_wCur = 1;
  static m_tStarWeek = 1;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, TimeAxisLogic, TimeAxisLogic.updateData);
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, TimeAxisLogic, TimeAxisLogic.updateData);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, TimeAxisLogic, TimeAxisLogic.updateData);
  }

  static isShowRedDot(): boolean {
    return false;
  }

  static viewInfo(_id: number): void {}

  /** Calculates the whole calendar anew: at the login, on each new day and whenever it opens. */
  static updateData(): void {
    const logic = TimeAxisLogic;
    const now = CharData.time;
    const yesterday = TimeUtil.getMidNightTime(now, -1);
    const weekdayOf = (time: number) => TimeUtil.getTimeDay2(time);
    // The events by id, today's weekday, and the first and last second of the calendar, which begins with yesterday.
    logic.m_mapMap = new Map();
    logic.m_wCur = weekdayOf(now);
    logic.m_tStar = yesterday;
    logic.m_tEnd = yesterday + DAYS_SHOWN * DAY - 1;
    logic.m_tStarWeek = weekdayOf(yesterday);
    const calendar = { start: logic.m_tStar, end: logic.m_tEnd };
    for (const row of TemplateReader.getTemplateArray('Calendar'))
      for (const { start, end, days } of timesOf(row, calendar)) logic.addData(row, start, end, days);
    GameEventManager.event(GameEventType.TIME_AXIS_UPDATE);
  }

  /**
   * Adds a bar from `start` to `end`, or one for each day of the week in `days` ("1,3,5"). Without these, the event
   * never ends. Returns false if the time is outside the calendar.
   */
  static addData(row: Row, start = ENDLESS, end = ENDLESS, days = ''): boolean {
    if (days) addWeekdays(row, days);
    else if (start === ENDLESS || end === ENDLESS) addEndless(row);
    else return addSpan(row, start, end);
    return true;
  }
}

/** Adds a bar that fills the calendar, from the opening of the server on. */
function addEndless(row: Row): void {
  const firstColumn = columnOf(CharData.OpenSeverTimeStamp);
  add(row, { tStar: ENDLESS, tEnd: ENDLESS, wStar: firstColumn, wEnd: DAYS_SHOWN });
}

/**
 * Adds a bar for the time from `start` until before `end`. If the start is unknown (0), the bar begins in the first
 * column. Returns false if no part of the time is in the calendar.
 */
function addSpan(row: Row, start: number, end: number): boolean {
  const isStartKnown = start > 0;
  // No event runs before the server is opened.
  const tStar = isStartKnown ? Math.max(start, CharData.OpenSeverTimeStamp) : start;
  // An event that ends at midnight gets no bar on the new day.
  const tEnd = end - 1;
  const isOutsideCalendar = tEnd < TimeAxisLogic.m_tStar || tStar > TimeAxisLogic.m_tEnd;
  if (isOutsideCalendar) return false;
  const lastColumn = Math.ceil((Math.min(tEnd, TimeAxisLogic.m_tEnd) - TimeAxisLogic.m_tStar) / DAY);
  add(row, { tStar, tEnd, wStar: columnOf(tStar), wEnd: lastColumn });
  return true;
}

/** Adds a bar for each of some days of the week, "1,3,5". Days before the server was opened are left out. */
function addWeekdays(row: Row, days: string): void {
  for (const day of days.split(',').map(Number)) {
    const midnight = TimeUtil.getFixedUnixTime2(day, 0, TimeAxisLogic.m_tStar);
    const isBeforeOpening = midnight + DAY <= CharData.OpenSeverTimeStamp;
    if (isBeforeOpening) continue;
    const column = columnOf(midnight);
    add(row, { tStar: 0, tEnd: 0, wStar: column, wEnd: column });
  }
}

/** Adds a bar to the row of its event. The first bar of an event creates the row. */
function add(row: Row, bar: TimeAxisItem['aryItem'][number]): void {
  const id = row.id;
  const { m_mapMap } = TimeAxisLogic;
  const item = m_mapMap.get(id);
  if (item) item.aryItem.push(bar);
  else m_mapMap.set(id, { id, strName: row.name, aryItem: [bar] });
}

/** Column of the day that contains `time`. Earlier times are in the first column. */
function columnOf(time: number): number {
  const { m_tStar } = TimeAxisLogic;
  return Math.ceil((Math.max(TimeUtil.getMidNightTime(time), m_tStar) - m_tStar) / DAY) + 1;
}
