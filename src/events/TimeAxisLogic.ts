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
import type { TimeAxisItem } from './TimeAxisItem';

type Row = RowOf<'Calendar'>;
type Plan = RowOf<'ActivityPlan'>;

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

  static updateData(): void {
    const logic = TimeAxisLogic;
    const now = CharData.time;
    logic.m_mapMap = new Map();
    logic.m_wCur = TimeUtil.getTimeDay2(now);
    logic.m_tStar = TimeUtil.getMidNightTime(now, -1);
    logic.m_tEnd = logic.m_tStar + 7 * DAY - 1;
    logic.m_tStarWeek = TimeUtil.getTimeDay2(logic.m_tStar);
    for (const row of TemplateReader.getTemplateArray('Calendar')) {
      if (row.activity === '-1') {
        addWithoutPlan(row);
        continue;
      }
      for (const id of row.activity.split(',')) {
        const plan = TemplateReader.getTemplateById('ActivityPlan', id);
        if (plan && ['all', String(SysGameConfig.Platform)].includes(plan.operator)) addPlan(row, plan);
      }
    }
    GameEventManager.event(GameEventType.TIME_AXIS_UPDATE);
  }

  /**
   * Adds a bar. Returns false if its time is outside the calendar. `days` are days of the week, each with its own bar.
   */
  static addData(row: Row, start = -1, end = -1, days = ''): boolean {
    const { m_tStar, m_tEnd } = TimeAxisLogic;
    const opened = CharData.OpenSeverTimeStamp;
    if (days) {
      for (const day of days.split(',').map(Number)) {
        const time = TimeUtil.getFixedUnixTime2(day, 0, m_tStar);
        if (time + DAY <= opened) continue;
        const column = columnOf(time);
        add(row, { tStar: 0, tEnd: 0, wStar: column, wEnd: column });
      }
      return true;
    }
    if (start === -1 || end === -1) {
      add(row, { tStar: -1, tEnd: -1, wStar: columnOf(opened), wEnd: 7 });
      return true;
    }
    const tEnd = end - 1;
    const tStar = start > 0 ? Math.max(start, opened) : start;
    if (tEnd < m_tStar || tStar > m_tEnd) return false;
    add(row, { tStar, tEnd, wStar: columnOf(tStar), wEnd: Math.ceil((Math.min(tEnd, m_tEnd) - m_tStar) / DAY) });
    return true;
  }
}

function add(row: Row, span: TimeAxisItem['aryItem'][number]): void {
  const id = row.id;
  const { m_mapMap } = TimeAxisLogic;
  const item = m_mapMap.get(id);
  if (item) item.aryItem.push(span);
  else m_mapMap.set(id, { id, strName: row.name, aryItem: [span] });
}

/** Column of the day that contains `time`. Earlier times are in the first column. */
function columnOf(time: number): number {
  const { m_tStar } = TimeAxisLogic;
  return Math.ceil((Math.max(TimeUtil.getMidNightTime(time), m_tStar) - m_tStar) / DAY) + 1;
}

const activityOf = (type: number) => ManageBasis.ActivityLogic?.getDataByDefineType(type) ?? null;
const byPlan = (plan: number) => ManageBasis.ActivityLogic?.getDataByPlanID(plan) ?? null;

function addWithoutPlan(row: Row): void {
  const { inst } = ServerMissionLogic;
  if (row.id !== SERVER_MISSION_ROW || !inst.isFirstRound()) TimeAxisLogic.addData(row);
  else if (activityOf(ActivityDefineType.SERVER_MISSION))
    TimeAxisLogic.addData(row, inst.getChapterStarTime(1), inst.getChapterEndTime(inst.getChapterCount()));
}

function addPlan(row: Row, plan: Plan): void {
  if (isOfDynasty(plan)) {
    addDynasty(row, plan);
    return;
  }
  const length = plan.time;
  const param = plan.param ?? '';
  const addFrom = (start: number) => TimeAxisLogic.addData(row, start, start + length);
  const startOfDay = afterMidnight(plan.opentime);
  switch (plan.type) {
    case PlanType.ALWAYS:
      TimeAxisLogic.addData(row);
      break;
    case PlanType.DATE:
      addFrom(TimeUtil.dateToTimestamp(param));
      break;
    case PlanType.WEEKDAYS: {
      const waits =
        plan.id === PLAN_AFTER_MISSIONS &&
        activityOf(ActivityDefineType.SERVER_MISSION) &&
        CharData.time < ServerMissionLogic.inst.getChapterEndTime(4);
      const [, days] = param.split('|');
      if (!waits) TimeAxisLogic.addData(row, -1, -1, days);
      break;
    }
    case PlanType.AFTER_OPENING:
      addAfterOpening(row, plan, length, startOfDay);
      break;
    case PlanType.AFTER_MERGE: {
      const merged = mergedAt();
      if (merged) addFrom(TimeUtil.getMidNightTime(merged, Number(param)) + startOfDay);
      break;
    }
  }
}

/** Time at which this server was last merged with another one; 0 if never. */
function mergedAt(): number {
  return Number(CharData.m_mapCustom.hefutime ?? 0) / 1000;
}

function addAfterOpening(row: Row, plan: Plan, length: number, fiveLater: number): void {
  const id = plan.id;
  const addFrom = (start: number) => TimeAxisLogic.addData(row, start, start + length);
  if (PLANS_BEFORE_MERGES.includes(id) && mergedAt()) return;
  if (id === PLAN_THAT_RUNS_TWICE) {
    const activity = byPlan(id);
    if (!activity) return;
    addFrom(activity.startTime);
    if (activity.startTime + length < TimeAxisLogic.m_tEnd) addFrom(activity.startTime + length);
    return;
  }
  const [first, every = 0] = plan.param.split(',').map((part) => Number(part) || 0);
  let start = TimeUtil.getMidNightTime(CharData.OpenSeverTimeStamp) + fiveLater + first * DAY;
  addFrom(start);
  if (!(every > 0)) return;
  const step = every * DAY;
  // On an old server, skips all repetitions before the calendar begins.
  start += Math.max(0, Math.floor((TimeAxisLogic.m_tStar - start - length) / step)) * step;
  while (start + length < TimeAxisLogic.m_tEnd) addFrom((start += step));
}

const afterMidnight = (opentime: number): number => (opentime === 1 ? FIVE_O_CLOCK : 0);

const isOfDynasty = ({ define }: Plan): boolean =>
  Number(TemplateReader.getTemplateById('ActivityDefine', define)?.type) === ActivityDefineType.DYNASTY;

/**
 * Adds the current war for the throne, or the next one. The date of the first war may be known only from the server
 * missions.
 */
function addDynasty(row: Row, { time, opentime }: Plan): void {
  if (activityOf(ActivityDefineType.CROSSSERVICE_COMPETING) || activityOf(ActivityDefineType.CROSSSERVICE_PREHEAT))
    return;
  const activity = activityOf(ActivityDefineType.DYNASTY);
  const missions = ServerMissionLogic.inst;
  if (!activity && !DynastyLogic.inst.m_data.nNextStarTime) {
    if (missions.isFirstRound() && activityOf(ActivityDefineType.SERVER_MISSION))
      TimeAxisLogic.addData(
        row,
        missions.getChapterStarTime(THRONE_CHAPTER),
        missions.getChapterEndTime(THRONE_CHAPTER),
      );
    return;
  }
  const nextDay = TimeUtil.getMidNightTime(DynastyLogic.inst.m_data.nNextStarTime);
  const start = activity?.startTime ?? nextDay + afterMidnight(opentime);
  TimeAxisLogic.addData(row, start, activity?.endTime ?? start + time);
}
