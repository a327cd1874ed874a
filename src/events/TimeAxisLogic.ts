import { ActivityDefineType } from '../core/ActivityDefineType';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { DynastyLogic } from '../court/DynastyLogic';
import { CharData } from '../player/CharData';
import { ServerMissionLogic } from './ServerMissionLogic';
import { ENDLESS, type TimeAxisItem } from './TimeAxisItem';

type Row = RowOf<'Calendar'>;
type Plan = RowOf<'ActivityPlan'>;

const DAYS_SHOWN = 7;
/** Chapter of the server missions with the war for the throne. */
const THRONE_CHAPTER = 5;
const FIVE_O_CLOCK = 18_000;
const SERVER_MISSION_ROW = 1;
/** Column `type` of the table `ActivityPlan`: decides how the calendar finds the times of an activity. */
enum PlanType {
  ALWAYS = 0,
  DATE = 3,
  WEEKDAYS = 4,
  AFTER_OPENING = 6,
  AFTER_MERGE = 8,
}
/** Ids in the table `ActivityPlan` of the activities for which the calendar has special rules. */
const PLANS_BEFORE_MERGES = [58, 87];
const PLAN_THAT_RUNS_TWICE = 124;
const PLAN_AFTER_MISSIONS = 145;
/** The plan above begins when this chapter of the server missions has ended. */
const LAST_CHAPTER_BEFORE_PLAN = 4;
/** Column `activity` of an event that has no row in the table `ActivityPlan`. */
const WITHOUT_PLAN = '-1';

/** Calculates when events run in the seven days of the calendar, which begin with yesterday. */
export class TimeAxisLogic {
  static m_mapMap = new Map<number, TimeAxisItem>();
  static m_tStar = 0;
  static m_tEnd = 0;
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
    logic.m_mapMap = new Map();
    logic.m_wCur = weekdayOf(now);
    logic.m_tStar = yesterday;
    logic.m_tEnd = yesterday + DAYS_SHOWN * DAY - 1;
    logic.m_tStarWeek = weekdayOf(yesterday);
    for (const row of TemplateReader.getTemplateArray('Calendar')) addEvent(row);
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

/** Adds the times of an event, which can consist of several activities. */
function addEvent(row: Row): void {
  if (row.activity === WITHOUT_PLAN) {
    addWithoutPlan(row);
    return;
  }
  for (const id of row.activity.split(',')) {
    const plan = TemplateReader.getTemplateById('ActivityPlan', id);
    const isForPlatform = !!plan && ['all', String(SysGameConfig.Platform)].includes(plan.operator);
    if (isForPlatform) addPlan(row, plan);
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
  add(row, { tStar, tEnd, wStar: columnOf(tStar), wEnd: lastColumnUntil(tEnd) });
  return true;
}

/** The last column of an event that ends at `time`. Later days than those of the calendar are left out. */
function lastColumnUntil(time: number): number {
  const { m_tStar: calendarStart, m_tEnd: calendarEnd } = TimeAxisLogic;
  return Math.ceil((Math.min(time, calendarEnd) - calendarStart) / DAY);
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

const activityOf = (type: number) => ManageBasis.ActivityLogic?.getDataByDefineType(type) ?? null;
const byPlan = (plan: number) => ManageBasis.ActivityLogic?.getDataByPlanID(plan) ?? null;

/** Adds an event that always runs. The server missions run only from their first chapter to their last. */
function addWithoutPlan(row: Row): void {
  const { inst } = ServerMissionLogic;
  if (row.id !== SERVER_MISSION_ROW || !inst.isFirstRound()) TimeAxisLogic.addData(row);
  else if (activityOf(ActivityDefineType.SERVER_MISSION))
    TimeAxisLogic.addData(row, inst.getChapterStarTime(1), inst.getChapterEndTime(inst.getChapterCount()));
}

/** Adds the times of an activity. The columns `type` and `param` of its plan say when it runs. */
function addPlan(row: Row, plan: Plan): void {
  if (isOfDynasty(plan)) {
    addDynasty(row, plan);
    return;
  }
  switch (plan.type) {
    case PlanType.ALWAYS:
      addEndless(row);
      break;
    case PlanType.DATE:
      addFrom(row, TimeUtil.dateToTimestamp(plan.param ?? ''), plan);
      break;
    case PlanType.WEEKDAYS:
      addWeekly(row, plan);
      break;
    case PlanType.AFTER_OPENING:
      if (plan.id === PLAN_THAT_RUNS_TWICE) addTwice(row, plan);
      else addAfterOpening(row, plan);
      break;
    case PlanType.AFTER_MERGE:
      addAfterMerge(row, plan);
      break;
  }
}

function addFrom(row: Row, start: number, { time: duration }: Plan): void {
  TimeAxisLogic.addData(row, start, start + duration);
}

/** Adds an activity on certain days of the week. Column `param`: "…|1,3,5", with Monday = 1. */
function addWeekly(row: Row, plan: Plan): void {
  if (isWaitingForMissions(plan)) return;
  const [, days] = (plan.param ?? '').split('|');
  if (days) addWeekdays(row, days);
  else addEndless(row);
}

/** Adds an activity that begins some days (column `param`) after this server was merged with another one. */
function addAfterMerge(row: Row, plan: Plan): void {
  const merged = mergedAt();
  if (merged)
    addFrom(row, TimeUtil.getMidNightTime(merged, Number(plan.param ?? '')) + afterMidnight(plan.opentime), plan);
}

/** Some activities never run again after a merge of servers. */
const hasEndedWithMerge = ({ id }: Plan): boolean => PLANS_BEFORE_MERGES.includes(id) && !!mergedAt();

/** Whether an activity has not begun because it follows the server missions. */
function isWaitingForMissions({ id }: Plan): boolean {
  return (
    id === PLAN_AFTER_MISSIONS &&
    !!activityOf(ActivityDefineType.SERVER_MISSION) &&
    CharData.time < ServerMissionLogic.inst.getChapterEndTime(LAST_CHAPTER_BEFORE_PLAN)
  );
}

/** Time at which this server was last merged with another one; 0 if never. */
function mergedAt(): number {
  return Number(CharData.m_mapCustom.hefutime ?? 0) / 1000;
}

/**
 * Adds an activity that begins some days after the opening of the server and may repeat. Column `param`: "days until the
 * first time,days between two times".
 */
function addAfterOpening(row: Row, plan: Plan): void {
  if (hasEndedWithMerge(plan)) return;
  const { param, time: duration, opentime } = plan;
  const [firstDay, daysBetween = 0] = param.split(',').map((part) => Number(part) || 0);
  const openingDay = TimeUtil.getMidNightTime(CharData.OpenSeverTimeStamp);
  const firstStart = openingDay + afterMidnight(opentime) + firstDay * DAY;
  addFrom(row, firstStart, plan);
  const isRepeated = daysBetween > 0;
  if (isRepeated) addRepetitions(row, firstStart, duration, daysBetween * DAY);
}

/** Adds an activity again every `period` seconds after its first start, up to the end of the calendar. */
function addRepetitions(row: Row, firstStart: number, duration: number, period: number): void {
  // On an old server, skips all repetitions that are over before the calendar begins.
  const skipped = Math.max(0, Math.floor((TimeAxisLogic.m_tStar - firstStart - duration) / period));
  let start = firstStart + skipped * period;
  while (start + duration < TimeAxisLogic.m_tEnd) {
    start += period;
    TimeAxisLogic.addData(row, start, start + duration);
  }
}

/** Adds a running activity that runs a second time directly after the first. */
function addTwice(row: Row, { id, time: duration }: Plan): void {
  const activity = byPlan(id);
  if (!activity) return;
  const secondStart = activity.startTime + duration;
  TimeAxisLogic.addData(row, activity.startTime, secondStart);
  if (secondStart < TimeAxisLogic.m_tEnd) TimeAxisLogic.addData(row, secondStart, secondStart + duration);
}

/** Seconds from midnight to the start of an activity: it begins at 5:00 if `opentime` is 1, otherwise at midnight. */
const afterMidnight = (opentime: number): number => (opentime === 1 ? FIVE_O_CLOCK : 0);

const isOfDynasty = ({ define }: Plan): boolean =>
  Number(TemplateReader.getTemplateById('ActivityDefine', define)?.type) === ActivityDefineType.DYNASTY;

/**
 * Adds the current war for the throne, or the next one. The date of the first war may be known only from the server
 * missions.
 */
function addDynasty(row: Row, { time: duration, opentime }: Plan): void {
  // Before and during a season (contest of four servers), there is no war for the throne.
  if (activityOf(ActivityDefineType.CROSSSERVICE_COMPETING) || activityOf(ActivityDefineType.CROSSSERVICE_PREHEAT))
    return;
  const currentWar = activityOf(ActivityDefineType.DYNASTY);
  const { nNextStarTime: nextWar } = DynastyLogic.inst.m_data;
  if (currentWar) TimeAxisLogic.addData(row, currentWar.startTime, currentWar.endTime);
  else if (nextWar) {
    const start = TimeUtil.getMidNightTime(nextWar) + afterMidnight(opentime);
    TimeAxisLogic.addData(row, start, start + duration);
  } else addFirstThroneWar(row);
}

/** Adds the war for the throne that is the last chapter of the server missions. */
function addFirstThroneWar(row: Row): void {
  const missions = ServerMissionLogic.inst;
  if (!missions.isFirstRound() || !activityOf(ActivityDefineType.SERVER_MISSION)) return;
  const start = missions.getChapterStarTime(THRONE_CHAPTER);
  TimeAxisLogic.addData(row, start, missions.getChapterEndTime(THRONE_CHAPTER));
}
