import { ActivityDefineType } from '../core/ActivityDefineType';
import { DAY } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { DynastyLogic } from '../court/DynastyLogic';
import { CharData } from '../player/CharData';
import { ServerMissionLogic } from './ServerMissionLogic';

// The calendar shows when events take place in seven days. An event consists of activities, whose plans are in the
// table `ActivityPlan`. The columns `type` and `param` of a plan say when its activity runs. For example, type 4 with
// "0|2,5" means every Tuesday and Friday.
//
// `timesOf` returns all times of an event. `TimeAxisLogic` turns them into bars of the calendar.

type Plan = RowOf<'ActivityPlan'>;

/** From `start` to `end` in seconds, or on some days of the week ("1,3,5"). Without these, an event always runs. */
interface EventTime {
  start?: number;
  end?: number;
  days?: string;
}

/** First and last second of the calendar. */
interface Calendar {
  start: number;
  end: number;
}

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

/** When an event runs. Times outside the calendar may be left out. */
export function timesOf({ id, activity }: RowOf<'Calendar'>, calendar: Calendar): EventTime[] {
  if (activity === WITHOUT_PLAN) return timesWithoutPlan(id);
  const plans = activity.split(',').flatMap((planId) => TemplateReader.getTemplateById('ActivityPlan', planId) ?? []);
  const platforms = ['all', String(SysGameConfig.Platform)];
  return plans.filter(({ operator }) => platforms.includes(operator)).flatMap((plan) => timesOfPlan(plan, calendar));
}

/** An event without a plan always runs. The server missions run only from their first chapter to their last. */
function timesWithoutPlan(event: number): EventTime[] {
  const { inst } = ServerMissionLogic;
  if (event !== SERVER_MISSION_ROW || !inst.isFirstRound()) return [{}];
  if (!activityOf(ActivityDefineType.SERVER_MISSION)) return [];
  return [{ start: inst.getChapterStarTime(1), end: inst.getChapterEndTime(inst.getChapterCount()) }];
}

/**
 * Times at which the activity of a plan runs during the calendar. `type` says how the column `param` gives them: as a
 * date, as days of the week, or as days after the opening or the merge of the server.
 */
function timesOfPlan(plan: Plan, calendar: Calendar): EventTime[] {
  const activityType = Number(TemplateReader.getTemplateById('ActivityDefine', plan.define)?.type);
  if (activityType === ActivityDefineType.DYNASTY) return timesOfThroneWar(plan);
  const { id, type, time: duration, opentime } = plan;
  const param = plan.param ?? '';
  switch (type) {
    case PlanType.ALWAYS:
      return [{}];
    case PlanType.DATE:
      return [timeFrom(TimeUtil.dateToTimestamp(param), duration)];
    case PlanType.WEEKDAYS: {
      if (isWaitingForMissions(plan)) return [];
      // "…|1,3,5", with Monday = 1
      const [, days] = param.split('|');
      return [{ days }];
    }
    case PlanType.AFTER_OPENING:
      return id === PLAN_THAT_RUNS_TWICE ? timesOfDoubleRun(plan, calendar) : timesAfterOpening(plan, calendar);
    case PlanType.AFTER_MERGE: {
      const merged = mergedAt();
      const daysAfterMerge = Number(param);
      if (!merged) return [];
      return [timeFrom(TimeUtil.getMidNightTime(merged, daysAfterMerge) + afterMidnight(opentime), duration)];
    }
    default:
      return [];
  }
}

/**
 * The current war for the throne, or the next one. The date of the first war may be known only from the server missions,
 * of which this war is the last chapter.
 */
function timesOfThroneWar({ time: duration, opentime }: Plan): EventTime[] {
  // Before and during a season (contest of four servers), there is no war for the throne.
  if (activityOf(ActivityDefineType.CROSSSERVICE_COMPETING) || activityOf(ActivityDefineType.CROSSSERVICE_PREHEAT))
    return [];
  const currentWar = activityOf(ActivityDefineType.DYNASTY);
  if (currentWar) return [{ start: currentWar.startTime, end: currentWar.endTime }];
  const { nNextStarTime: nextWar } = DynastyLogic.inst.m_data;
  if (nextWar) return [timeFrom(TimeUtil.getMidNightTime(nextWar) + afterMidnight(opentime), duration)];

  const missions = ServerMissionLogic.inst;
  // The server missions, and their chapters, end with the first reset of the world.
  if (!missions.isFirstRound() || !activityOf(ActivityDefineType.SERVER_MISSION)) return [];
  return [{ start: missions.getChapterStarTime(THRONE_CHAPTER), end: missions.getChapterEndTime(THRONE_CHAPTER) }];
}

/** Whether an activity has not begun because it follows the server missions. */
function isWaitingForMissions({ id }: Plan): boolean {
  return (
    id === PLAN_AFTER_MISSIONS &&
    !!activityOf(ActivityDefineType.SERVER_MISSION) &&
    CharData.time < ServerMissionLogic.inst.getChapterEndTime(LAST_CHAPTER_BEFORE_PLAN)
  );
}

/**
 * An activity that begins some days after the opening of the server and may repeat. Column `param`: "days until the first
 * time,days between two times".
 */
function timesAfterOpening({ id, param, time: duration, opentime }: Plan, calendar: Calendar): EventTime[] {
  // Some activities never run again after a merge of servers.
  if (PLANS_BEFORE_MERGES.includes(id) && mergedAt()) return [];
  const [firstDay, daysBetween = 0] = param.split(',').map((part) => Number(part) || 0);
  const openingDay = TimeUtil.getMidNightTime(CharData.OpenSeverTimeStamp);
  const firstStart = openingDay + afterMidnight(opentime) + firstDay * DAY;
  const times = [timeFrom(firstStart, duration)];
  const isRepeated = daysBetween > 0;
  if (!isRepeated) return times;

  const period = daysBetween * DAY;
  // On an old server, skips all repetitions that are over before the calendar begins.
  const skipped = Math.max(0, Math.floor((calendar.start - firstStart - duration) / period));
  let start = firstStart + skipped * period;
  while (start + duration < calendar.end) {
    start += period;
    times.push(timeFrom(start, duration));
  }
  return times;
}

/** A running activity that runs a second time directly after the first. */
function timesOfDoubleRun({ id, time: duration }: Plan, calendar: Calendar): EventTime[] {
  const activity = ManageBasis.ActivityLogic?.getDataByPlanID(id);
  if (!activity) return [];
  const firstTime = timeFrom(activity.startTime, duration);
  const secondTime = timeFrom(firstTime.end, duration);
  return secondTime.start < calendar.end ? [firstTime, secondTime] : [firstTime];
}

const timeFrom = (start: number, duration: number) => ({ start, end: start + duration });

const activityOf = (type: number) => ManageBasis.ActivityLogic?.getDataByDefineType(type) ?? null;

/** Time at which this server was last merged with another one; 0 if never. */
const mergedAt = (): number => Number(CharData.m_mapCustom.hefutime ?? 0) / 1000;

/** Seconds from midnight to the start of an activity: it begins at 5:00 if `opentime` is 1, otherwise at midnight. */
const afterMidnight = (opentime: number): number => (opentime === 1 ? FIVE_O_CLOCK : 0);
