import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { DynastyLogic } from '../court/DynastyLogic';
import { LimitTimeArenaData } from '../pvp/LimitTimeArenaData';
import { ActivityArrowLogic } from '../activity/ActivityArrowLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityQALogic } from '../activity/quiz/ActivityQALogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { DAY } from '../core/day';
import { EventTab } from '../core/panelTabs';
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

// The event dialog lists the events of the server. `eventKinds` says for each of them what the list shows: whether
// there is news (a red dot), when the event opens next, and a short text, for example how long a war still lasts.
//
// The texts are in the columns `now`, `today`, `wait` and others of the event's table row. They contain places for a
// time, which `fill` replaces.

export type EventRow = RowOf<typeof TemplateReader.EVENT>;

/** State of an event in the list. The values are the pages of the controller `notice`. */
export enum Notice {
  ANOTHER_DAY,
  TODAY,
  NEXT,
  RUNS,
  BEGINS,
  ENDS,
}

export interface EventInfo {
  state: Notice;
  text: string;
  isDouble?: boolean;
}

/** How the list of events finds what it shows for an event. */
interface ListedEvent {
  /** Whether the event has a red dot. */
  hasNews(): boolean;
  /** Whether the event is listed. An event without this function is always listed. */
  isHeld?(): boolean;
  /** Time at which the event opens next: -1 if it is open now, 0 if the time is unknown. */
  opensAt?(row: EventRow, now: number): number;
  info?(row: EventRow, now: number, isNext: boolean): EventInfo;
}

/** Result of `opensAt` for an event that is open now. */
const OPEN_NOW = -1;

/** All events with a page, by the id of their row. */
export const eventKinds = new Map<number, ListedEvent>([
  [EventTab.WORLD_BOSS, listedBoss(BossActivityID.WMAPBoss)],
  [
    EventTab.ESCORT,
    {
      hasNews: () => EscortData.inst.isShowRedDot(),
      opensAt: (_row, now) => nextDoubleHours(now).startTime,
      info: escortInfo,
    },
  ],
  [
    EventTab.KING_WAR,
    listedKingWar(ActivityDefineType.DYNASTY, {
      opensAt: () => (isBeforeThrone() ? OPEN_NOW : nextKingWar()),
      info: (row, now) => ({
        state: Notice.BEGINS,
        text: isBeforeThrone()
          ? TemplateReader.getLanguageById(Text.AFTER_COUNTERATTACK)
          : fill(row.begin, leftUntil(nextKingWar(), now)),
      }),
    }),
  ],
  [
    EventTab.WAR_OF_SERVERS,
    listedKingWar(ActivityDefineType.CROSSSERVICE, {
      opensAt: () => OPEN_NOW,
      info: (row) => ({ state: Notice.ENDS, text: row.begin }),
    }),
  ],
  [
    EventTab.WAR_OF_FOUR_SERVERS,
    {
      hasNews: () => FourServerWarLogic.isShowRedDot(),
      isHeld: () => FourServerWarLogic.inst.isOpen(),
      opensAt: (_row, now) => nextOfWar(fourServers(), now),
      info: (row, now, isNext) => warInfo(row, now, isNext, fourServers()),
    },
  ],
  [EventTab.FIELD_MAP_BOSS, listedBoss(BossActivityID.RMAPBoss)],
  [EventTab.KING_MISSIONS, { hasNews: () => KingMissionLogic.isShowRedDot() }],
  [EventTab.ARCHERY, { hasNews: () => ActivityArrowLogic.isShowRedDot(), opensAt: () => OPEN_NOW, info: infoOfDays }],
  [EventTab.QUIZ, { hasNews: () => false, opensAt: quizTime, info: quizInfo }],
  [EventTab.LEVY, { hasNews: () => TaxesLogic.hasFreeLevy(), opensAt: () => OPEN_NOW, info: infoOfDays }],
  [EventTab.DEMON_ARMY, { hasNews: () => EveDemonArmyData.inst.isShowRedPoint() }],
  [
    EventTab.LEGENDARY_HEROES,
    { hasNews: () => !!weeklyHunt() && GodHeroLogic.getWeekRedPoint(), opensAt: huntTime, info: huntInfo },
  ],
  [EventTab.DAILY_BOXES, { hasNews: () => false, info: boxesInfo }],
  [EventTab.CALENDAR, { hasNews: () => TimeAxisLogic.isShowRedDot() }],
  [
    EventTab.TIMED_ARENA,
    {
      hasNews: () =>
        !!ActivityLogic.inst.getDataByDefineType(ActivityDefineType.LIMITTIMEARENA) &&
        LimitTimeArenaData.inst.getRedLimitTimeArenaRank(),
    },
  ],
]);

const fill = (text: string, ...values: unknown[]) => TemplateReader.formate2(text, values);

const leftUntil = (time: number, now: number) => ComFunConfig.frameTime(Math.max(0, time - now));

interface Announcement {
  start: number;
  now: number;
  /** Whether this event begins before all others. */
  isNext: boolean;
  /** Text for an event that begins today. */
  todayText: string;
  otherDayText: string;
}

/**
 * What the list shows for an event that has not begun. The next event of all has a countdown. The other ones show their
 * time today or, if they begin on another day, that day.
 */
function infoBeforeStart(row: EventRow, { start, now, isNext, todayText, otherDayText }: Announcement): EventInfo {
  if (!TimeUtil.isSameDay(start, now)) return { state: Notice.ANOTHER_DAY, text: otherDayText };
  if (isNext) return { state: Notice.NEXT, text: fill(row.wait, leftUntil(start, now)) };
  return { state: Notice.TODAY, text: todayText };
}

/** Times of a war: the fight lasts from `start` to `end`, and the results are shown until `closes`. */
interface WarTimes {
  start: number;
  end: number;
  closes: number;
  /** Whether there are no opponents, so that no fight takes place. */
  isEmpty: boolean;
}

const listedWar = (war: WarTimes): Required<Pick<ListedEvent, 'opensAt' | 'info'>> => ({
  opensAt: (_row, now) => nextOfWar(war, now),
  info: (row, now, isNext) => warInfo(row, now, isNext, war),
});

/** Time at which a war opens next. After the fight, that is the time at which its results close. */
function nextOfWar({ start, end, closes, isEmpty }: WarTimes, now: number): number {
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

/**
 * What the list of events shows for a king war: when it opens next, and its state. While no war is announced, the list
 * shows what `whenNoWar` returns.
 */
function listedKingWar(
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

const isBeforeThrone = () => NpcCounterattackLogic.inst.isBeforeThrone();

const nextKingWar = () => DynastyLogic.inst.m_data.nNextStarTime;

const fourServers = () => warTimesOf(FourServerWarLogic, FourServerWarLogic.inst.getActEndTime());

function warTimesOf({ inst }: typeof DynastyLogic | typeof FourServerWarLogic, closes: number): WarTimes {
  const groups: readonly (readonly unknown[])[] = inst.m_data.aryGroup;
  const isEmpty = !groups.length || (groups.length === 1 && groups[0].length === 1);
  return { start: inst.getStarTime(), end: inst.getEndTime(), closes, isEmpty };
}

/** Info of an event without a fixed time of day. */
function infoOfDays({ showTime }: EventRow): EventInfo {
  return { state: Notice.ANOTHER_DAY, text: showTime };
}

/** Time of the next quiz, which takes place every day. `openTime` is "second minute hour …". */
function quizTime({ openTime }: EventRow, now: number): number {
  const [second, minute, hour] = openTime.split(' ');
  const today = TimeUtil.getTimeStamp(hour, minute, second);
  return today > now ? today : today + DAY;
}

/** What the list shows for the daily quiz: until when it runs, otherwise when it begins next. */
function quizInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.QA);
  if (activity && ActivityQALogic.isAnswering)
    return { state: Notice.RUNS, text: fill(row.now, ComFunConfig.frameTime(activity.endTime - now)) };
  const start = quizTime(row, now);
  return infoBeforeStart(row, { start, now, isNext, todayText: row.today, otherDayText: row.showTime });
}

const weeklyHunt = () => ActivityLogic.inst.getDataByDefineType(ActivityDefineType.GOD_HERO);

/** Next change of the weekly hunt for legendary heroes: its start or, while it runs, its end. */
function huntTime(_row: EventRow, now: number): number {
  const activity = weeklyHunt();
  if (!activity) return OPEN_NOW;
  return now < activity.startTime ? activity.startTime : activity.endTime;
}

/** What the list shows for the weekly hunt: when it begins, then when it ends. `row` has a text for each case. */
function huntInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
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
function boxesInfo(row: EventRow, now: number): EventInfo {
  return GodHeroLogic.GodBox.length
    ? { state: Notice.RUNS, text: row.now }
    : { state: Notice.NEXT, text: fill(row.wait, ComFunConfig.frameTime(nextBoxes(now) - now)) };
}

/** What the list of events shows for a boss. Each of the two bosses comes on its own days of the week. */
function listedBoss(id: BossActivityID): ListedEvent {
  const isFought = () => {
    const { worldBossOpenId, worldBossStatuInfo } = WorldBossData.inst;
    return worldBossOpenId === id && worldBossStatuInfo.state === BossState.FIGHTS;
  };
  return {
    hasNews: () => WorldBossData.inst.isShowRedPoint(id),
    opensAt: (row, now) => (isFought() ? OPEN_NOW : nextBossTime(row, now)),
    info(row, now, isNext) {
      if (isFought()) return { state: Notice.RUNS, text: row.now };
      const start = nextBossTime(row, now);
      return infoBeforeStart(row, { start, now, isNext, todayText: row.today, otherDayText: row.showTime });
    },
  };
}

/** Time at which a boss comes next: always at the same hour, on the earliest of his weekdays. */
function nextBossTime(row: EventRow, now: number): number {
  const hour = Number(row.openTime.split(' ')[2]);
  return Math.min(...weekdaysOf(row).map((weekday) => TimeUtil.getFixedUnixTime2(weekday, hour, now)));
}

/** Days of the week in `openTime`, which is "second minute hour … weekdays" and counts from Sunday = 1. */
export const weekdaysOf = ({ openTime }: EventRow): number[] =>
  splitList(openTime.split(' ')[5]).map((weekday) => Number(weekday) - 1);

const nextDoubleHours = (now: number) => EscortData.inst.getRecentDoubleHours(now);

/** What the list shows for escorts, which are always open: the hours in which carts bring double rewards. */
function escortInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const currentHours = EscortData.inst.getDoubleHours(now);
  const isDouble = currentHours.startTime > 0;
  if (isDouble) {
    const timeLeft = ComFunConfig.frameTime(currentHours.endTime - now);
    return { state: Notice.RUNS, text: fill(row.now, timeLeft), isDouble };
  }
  const { startTime: start, startStr: from, endStr: until } = nextDoubleHours(now);
  const todayText = fill(row.today, from, until);
  const otherDayText = fill(row.showTime, from, until);
  return infoBeforeStart(row, { start, now, isNext, todayText, otherDayText });
}
