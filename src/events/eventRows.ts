import type { ComPublicData } from '../core/ComPublicData';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { DynastyLogic } from '../court/DynastyLogic';
import { LimitTimeArenaData } from '../pvp/LimitTimeArenaData';
import { ActivityArrowLogic } from '../activity/ActivityArrowLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityQALogic } from '../activity/quiz/ActivityQALogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { DAY } from '../core/day';
import { TaxesLogic } from '../home/TaxesLogic';
import { BossActivityID } from './boss/bossRules';
import { EscortData } from './EscortData';
import { GodHeroLogic } from './GodHeroLogic';
import { nextBoxes } from './legendLines';
import { KingMissionLogic } from './KingMissionLogic';
import { NpcCounterattackLogic } from './NpcCounterattackLogic';
import { EveDemonArmyData } from './EveDemonArmyData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { BossState, WorldBossData } from './WorldBossData';

export type EventRow = RowOf<typeof TemplateReader.EVENT>;

/** What a page of the event dialog receives when it is shown: the row of its event. */
export type EventRecord = ComPublicData | EventRow | null;

/** State of an event in the list. */
export enum Notice {
  ANOTHER_DAY,
  TODAY,
  NEXT,
  RUNS,
  BEGINS,
  ENDS,
}

interface EventInfo {
  state: Notice;
  text: string;
  isDouble?: boolean;
}

interface Kind {
  hasNews(): boolean;
  /** Whether the event is listed. An event without this function is always listed. */
  isHeld?(): boolean;
  /** Time at which the event opens next: -1 if it is open now, 0 if the time is unknown. */
  opens?(row: EventRow, now: number): number;
  info?(row: EventRow, now: number, isNext: boolean): EventInfo;
}

/** Result of `opens` for an event that is open now. */
const OPEN_NOW = -1;
export const BOSSES: readonly number[] = [2, 7];

const fill = (text: string, ...values: unknown[]) => TemplateReader.formate2(text, values);

const leftUntil = (time: number, now: number) => ComFunConfig.frameTime(Math.max(0, time - now));

/** Times of a war: the fight lasts from `start` to `end`, and the results are shown until `closes`. */
interface WarTimes {
  start: number;
  end: number;
  closes: number;
  /** Whether there are no opponents, so that no fight takes place. */
  isEmpty: boolean;
}

function nextOfWar({ start, end, closes, isEmpty }: WarTimes, now: number): number {
  if (isEmpty || (now >= start && now < end)) return OPEN_NOW;
  return now < start ? start : closes;
}

export function warInfo(row: EventRow, now: number, isNext: boolean, evening: WarTimes): EventInfo {
  const { start, end, closes, isEmpty } = evening;
  if (isEmpty || now >= end) return { state: Notice.ENDS, text: fill(row.end, leftUntil(closes, now)) };
  if (now >= start) return { state: Notice.RUNS, text: fill(row.now, leftUntil(end, now)) };
  if (!TimeUtil.isSameDay(start, now))
    return { state: Notice.ANOTHER_DAY, text: fill(row.showTime, TimeUtil.getTimeDiffDay(start, now)) };
  return isNext
    ? { state: Notice.NEXT, text: fill(row.wait, leftUntil(start, now)) }
    : { state: Notice.TODAY, text: row.today };
}

function warTimesOf({ inst }: typeof DynastyLogic | typeof FourServerWarLogic, closes: number): WarTimes {
  const groups: readonly (readonly unknown[])[] = inst.m_data.aryGroup;
  const isEmpty = !groups.length || (groups.length === 1 && groups[0].length === 1);
  return { start: inst.getStarTime(), end: inst.getEndTime(), closes, isEmpty };
}

/** Times and texts of the king war. While no king war is announced, `between` provides them. */
function kingWar(type: ActivityDefineType, between: Required<Pick<Kind, 'opens' | 'info'>>): Kind {
  const timesOf = () => {
    const activity = ActivityLogic.inst.getDataByDefineType(type);
    return activity && warTimesOf(DynastyLogic, activity.endTime);
  };
  return {
    hasNews: () => DynastyLogic.isShowRedDot(),
    opens(row, now) {
      const warTimes = timesOf();
      return warTimes ? nextOfWar(warTimes, now) : between.opens(row, now);
    },
    info(row, now, isNext) {
      const warTimes = timesOf();
      return warTimes ? warInfo(row, now, isNext, warTimes) : between.info(row, now, isNext);
    },
  };
}

const isBeforeThrone = () => NpcCounterattackLogic.inst.isBeforeThrone();
const nextKingWar = () => DynastyLogic.inst.m_data.nNextStarTime;

const fourServers = () => warTimesOf(FourServerWarLogic, FourServerWarLogic.inst.getActEndTime());

/** All events with a page, by the id of their row. */
export const eventKinds = new Map<number, Kind>([
  [2, bossKind(BossActivityID.WMAPBoss)],
  [
    6,
    {
      hasNews: () => EscortData.inst.isShowRedDot(),
      opens: (_row, now) => recentHours(now).startTime,
      info: escortInfo,
    },
  ],
  [
    3,
    kingWar(ActivityDefineType.DYNASTY, {
      opens: () => (isBeforeThrone() ? OPEN_NOW : nextKingWar()),
      info: (row, now) => ({
        state: Notice.BEGINS,
        text: isBeforeThrone()
          ? TemplateReader.getLanguageById(Text.AFTER_COUNTERATTACK)
          : fill(row.begin, leftUntil(nextKingWar(), now)),
      }),
    }),
  ],
  [
    8,
    kingWar(ActivityDefineType.CROSSSERVICE, {
      opens: () => OPEN_NOW,
      info: (row) => ({ state: Notice.ENDS, text: row.begin }),
    }),
  ],
  [
    15,
    {
      hasNews: () => FourServerWarLogic.isShowRedDot(),
      isHeld: () => FourServerWarLogic.inst.isOpen(),
      opens: (_row, now) => nextOfWar(fourServers(), now),
      info: (row, now, isNext) => warInfo(row, now, isNext, fourServers()),
    },
  ],
  [7, bossKind(BossActivityID.RMAPBoss)],
  [12, { hasNews: () => KingMissionLogic.isShowRedDot() }],
  [4, { hasNews: () => ActivityArrowLogic.isShowRedDot(), opens: () => OPEN_NOW, info: infoOfDays }],
  [5, { hasNews: () => false, opens: quizTime, info: quizInfo }],
  [9, { hasNews: () => TaxesLogic.hasFreeLevy(), opens: () => OPEN_NOW, info: infoOfDays }],
  [10, { hasNews: () => EveDemonArmyData.inst.isShowRedPoint() }],
  [11, { hasNews: () => !!weeklyHunt() && GodHeroLogic.getWeekRedPoint(), opens: huntTime, info: huntInfo }],
  [13, { hasNews: () => false, info: boxesInfo }],
  [14, { hasNews: () => TimeAxisLogic.isShowRedDot() }],
  [
    16,
    {
      hasNews: () =>
        !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.LIMITTIMEARENA) &&
        LimitTimeArenaData.inst.getRedLimitTimeArenaRank(),
    },
  ],
]);

function infoOfDays({ showTime }: EventRow): EventInfo {
  return { state: Notice.ANOTHER_DAY, text: showTime };
}

/** Time of the next quiz, which takes place every day. `openTime` is "second minute hour …". */
function quizTime({ openTime }: EventRow, now: number): number {
  const [second, minute, hour] = openTime.split(' ');
  const today = TimeUtil.getTimeStamp(hour, minute, second);
  return today > now ? today : today + DAY;
}

function quizInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.QA);
  if (activity && ActivityQALogic.isAnswering)
    return { state: Notice.RUNS, text: fill(row.now, ComFunConfig.frameTime(activity.endTime - now)) };
  const opens = quizTime(row, now);
  if (!TimeUtil.isSameDay(opens, now)) return { state: Notice.ANOTHER_DAY, text: row.showTime };
  return isNext
    ? { state: Notice.NEXT, text: fill(row.wait, ComFunConfig.frameTime(opens - now)) }
    : { state: Notice.TODAY, text: row.today };
}

const weeklyHunt = () => ActivityLogic.inst.getDataByDefineType(ActivityDefineType.GOD_HERO);

function huntTime(_row: EventRow, now: number): number {
  const activity = weeklyHunt();
  if (!activity) return OPEN_NOW;
  return now < activity.startTime ? activity.startTime : activity.endTime;
}

function huntInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const activity = weeklyHunt();
  if (!activity) return { state: Notice.ANOTHER_DAY, text: '' };
  const { startTime, endTime } = activity;
  const timeUntil = (time: number) => ComFunConfig.frameTime(Math.max(0, time - now));
  if (now >= endTime) return { state: Notice.ENDS, text: fill(row.end, timeUntil(endTime)) };
  if (now >= startTime) return { state: Notice.RUNS, text: fill(row.now, timeUntil(endTime)) };
  if (!TimeUtil.isSameDay(startTime, now))
    return { state: Notice.ANOTHER_DAY, text: fill(row.showTime, TimeUtil.getTimeDiffDay(startTime, now)) };
  return isNext
    ? { state: Notice.NEXT, text: fill(row.wait, timeUntil(startTime)) }
    : { state: Notice.TODAY, text: fill(row.today, timeUntil(startTime)) };
}

function boxesInfo(row: EventRow, now: number): EventInfo {
  return GodHeroLogic.GodBox.length
    ? { state: Notice.RUNS, text: row.now }
    : { state: Notice.NEXT, text: fill(row.wait, ComFunConfig.frameTime(nextBoxes(now) - now)) };
}

/** Days of the week in `openTime`, which is "second minute hour … weekdays" and counts from Sunday = 1. */
const weekdaysOf = ({ openTime }: EventRow): number[] =>
  splitList(openTime.split(' ')[5]).map((weekday) => Number(weekday) - 1);

/** Times and texts of a boss. Each of the two bosses comes on its own days of the week. */
function bossKind(id: BossActivityID): Kind {
  const isFought = () => {
    const { worldBossOpenId, worldBossStatuInfo } = WorldBossData.inst;
    return worldBossOpenId === id && worldBossStatuInfo.state === BossState.FIGHTS;
  };
  const next = (row: EventRow, now: number) => {
    const hour = Number(row.openTime.split(' ')[2]);
    return Math.min(...weekdaysOf(row).map((weekday) => TimeUtil.getFixedUnixTime2(weekday, hour, now)));
  };
  return {
    hasNews: () => WorldBossData.inst.isShowRedPoint(id),
    opens: (row, now) => (isFought() ? OPEN_NOW : next(row, now)),
    info(row, now, isNext) {
      if (isFought()) return { state: Notice.RUNS, text: row.now };
      const opens = next(row, now);
      if (!TimeUtil.isSameDay(opens, now)) return { state: Notice.ANOTHER_DAY, text: row.showTime };
      return isNext
        ? { state: Notice.NEXT, text: fill(row.wait, leftUntil(opens, now)) }
        : { state: Notice.TODAY, text: row.today };
    },
  };
}

const recentHours = (now: number) => EscortData.inst.getRecentDoubleHours(now);

function escortInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const { startTime, endTime } = EscortData.inst.getDoubleHours(now);
  if (startTime)
    return { state: Notice.RUNS, text: fill(row.now, ComFunConfig.frameTime(endTime - now)), isDouble: true };
  const next = recentHours(now);
  if (!TimeUtil.isSameDay(next.startTime, now))
    return { state: Notice.ANOTHER_DAY, text: fill(row.showTime, next.startStr, next.endStr) };
  return isNext
    ? { state: Notice.NEXT, text: fill(row.wait, ComFunConfig.frameTime(next.startTime - now)) }
    : { state: Notice.TODAY, text: fill(row.today, next.startStr, next.endStr) };
}

const CONDITIONS: Record<string, (value: number) => boolean> = {
  lv: (level) => CharData.lv >= level,
  fun: (id) => FunctionManage.inst.IsOpen(id),
  plan: (id) => !!ActivityLogic.inst.getDataByPlanID(id),
};

const IN_SEASON = 1;
const OUTSIDE_SEASON = 2;

/**
 * Events that the player can take part in, in their order. If both bosses are open to him, only today's boss is listed.
 */
export function openEvents(): EventRow[] {
  const inSeason = CrossServerLogic.inst.isCrossService();
  const open = TemplateReader.getTemplateArray(TemplateReader.EVENT).filter(({ id, scope, openlv }) => {
    const kind = eventKinds.get(id);
    if (
      !kind ||
      kind.isHeld?.() === false ||
      (scope === IN_SEASON && !inSeason) ||
      (scope === OUTSIDE_SEASON && inSeason)
    )
      return false;
    return splitList(openlv).every((pair) => {
      const [key, value] = pair.split(':');
      return CONDITIONS[key]?.(Number(value)) ?? true;
    });
  });
  const hasBoth = BOSSES.every((boss) => open.some(({ id }) => id === boss));
  const today = TimeUtil.getTimeDay(CharData.time);
  return open
    .filter((row) => !hasBoth || !BOSSES.includes(row.id) || weekdaysOf(row).includes(today))
    .sort((a, b) => a.sort - b.sort);
}

/** Time at which the event opens next: -1 if it is open now, 0 if the time is unknown. */
export const getEventOpenTime = (row: EventRow, now: number): number => eventKinds.get(row.id)?.opens?.(row, now) ?? 0;

/** Id of the event that opens next; 0 if none does. */
export function getEventMixOpenTime(rows: readonly EventRow[], now: number): number {
  let next = 0;
  let time = Infinity;
  for (const row of rows) {
    const opens = getEventOpenTime(row, now);
    if (opens > 0 && opens < time) [next, time] = [row.id, opens];
  }
  return next;
}

export function getEventInfo(row: EventRow, now: number, next: number): EventInfo {
  return eventKinds.get(row.id)?.info?.(row, now, row.id === next) ?? { state: Notice.ANOTHER_DAY, text: '' };
}
