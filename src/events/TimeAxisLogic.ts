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

/** The chapter in which the lords fight for the throne. */
const THRONE = 5;
const FIVE_O_CLOCK = 18_000;
const SERVER_MISSION = 1;
/** Plans with rules of their own. */
const BEFORE_MERGES = [58, 87];
const TWICE = 124;
const AFTER_MISSION = 145;

/** When the recurring events run, in the seven days that begin yesterday. */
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

  /** False when the span lies outside the window. `days` are days of the week, each with a bar of its own. */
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

/** The day of the window in which a time lies; what began before counts from the first. */
function columnOf(time: number): number {
  const { m_tStar } = TimeAxisLogic;
  return Math.ceil((Math.max(TimeUtil.getMidNightTime(time), m_tStar) - m_tStar) / DAY) + 1;
}

const held = (type: number) => ManageBasis.ActivityLogic?.getDataByDefineType(type) ?? null;
const byPlan = (plan: number) => ManageBasis.ActivityLogic?.getDataByPlanID(plan) ?? null;

function addWithoutPlan(row: Row): void {
  const { inst } = ServerMissionLogic;
  if (row.id !== SERVER_MISSION || !inst.isFirstRound()) TimeAxisLogic.addData(row);
  else if (held(ActivityDefineType.SERVER_MISSION))
    TimeAxisLogic.addData(row, inst.getChapterStarTime(1), inst.getChapterEndTime(inst.getChapterCount()));
}

function addPlan(row: Row, plan: Plan): void {
  if (isOfDynasty(plan)) {
    addDynasty(row, plan);
    return;
  }
  const length = plan.time;
  const param = plan.param ?? '';
  const from = (start: number) => TimeAxisLogic.addData(row, start, start + length);
  const fiveLater = afterMidnight(plan.opentime);
  switch (plan.type) {
    case 0:
      TimeAxisLogic.addData(row);
      break;
    case 3:
      from(TimeUtil.dateToTimestamp(param));
      break;
    case 4: {
      const waits =
        plan.id === AFTER_MISSION &&
        held(ActivityDefineType.SERVER_MISSION) &&
        CharData.time < ServerMissionLogic.inst.getChapterEndTime(4);
      const [, days] = param.split('|');
      if (!waits) TimeAxisLogic.addData(row, -1, -1, days);
      break;
    }
    case 6:
      addAfterOpening(row, plan, length, fiveLater);
      break;
    case 8: {
      const merged = mergedAt();
      if (merged) from(TimeUtil.getMidNightTime(merged, Number(param)) + fiveLater);
      break;
    }
  }
}

/** When this server was last joined with another one; 0 is never. */
function mergedAt(): number {
  return Number(CharData.m_mapCustom.hefutime ?? 0) / 1000;
}

function addAfterOpening(row: Row, plan: Plan, length: number, fiveLater: number): void {
  const id = plan.id;
  const from = (start: number) => TimeAxisLogic.addData(row, start, start + length);
  if (BEFORE_MERGES.includes(id) && mergedAt()) return;
  if (id === TWICE) {
    const activity = byPlan(id);
    if (!activity) return;
    from(activity.startTime);
    if (activity.startTime + length < TimeAxisLogic.m_tEnd) from(activity.startTime + length);
    return;
  }
  const [first, every = 0] = plan.param.split(',').map((part) => Number(part) || 0);
  let start = TimeUtil.getMidNightTime(CharData.OpenSeverTimeStamp) + fiveLater + first * DAY;
  from(start);
  if (!(every > 0)) return;
  const step = every * DAY;
  // On old servers nobody walks through the years.
  start += Math.max(0, Math.floor((TimeAxisLogic.m_tStar - start - length) / step)) * step;
  while (start + length < TimeAxisLogic.m_tEnd) from((start += step));
}

const afterMidnight = (opentime: number): number => (opentime === 1 ? FIVE_O_CLOCK : 0);

const isOfDynasty = ({ define }: Plan): boolean =>
  Number(TemplateReader.getTemplateById('ActivityDefine', define)?.type) === ActivityDefineType.DYNASTY;

/** The war for the throne that is held, or the next one; the first may be known only as a chapter of the server missions. */
function addDynasty(row: Row, { time, opentime }: Plan): void {
  if (held(ActivityDefineType.CROSSSERVICE_COMPETING) || held(ActivityDefineType.CROSSSERVICE_PREHEAT)) return;
  const activity = held(ActivityDefineType.DYNASTY);
  const missions = ServerMissionLogic.inst;
  if (!activity && !DynastyLogic.inst.m_data.nNextStarTime) {
    if (missions.isFirstRound() && held(ActivityDefineType.SERVER_MISSION))
      TimeAxisLogic.addData(row, missions.getChapterStarTime(THRONE), missions.getChapterEndTime(THRONE));
    return;
  }
  const nextDay = TimeUtil.getMidNightTime(DynastyLogic.inst.m_data.nNextStarTime);
  const start = activity?.startTime ?? nextDay + afterMidnight(opentime);
  TimeAxisLogic.addData(row, start, activity?.endTime ?? start + time);
}
