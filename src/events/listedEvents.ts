import { warTimesOf, nextOfWar, warInfo, listedKingWar } from './listedWars';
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
import { ComFunConfig } from '../core/ComFunConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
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
import { NpcCounterattackLogic } from './NpcCounterattackLogic';
import { EveDemonArmyData } from './EveDemonArmyData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { BossState, WorldBossData } from './WorldBossData';
import { KingMissions } from './KingMissions';
import { getDoubleHours, getRecentDoubleHours } from './escortDoubleHours';

// The event dialog lists the events of the server. `eventKinds` says for each of them what the list shows: whether
// there is news (a red dot), when the event opens next, and a state with a short text (`EventInfo`), for example how
// long a war still lasts. The functions below it belong to single events.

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
  [EventTab.KING_MISSIONS, { hasNews: () => KingMissions.isShowRedDot() }],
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

const isBeforeThrone = () => NpcCounterattackLogic.inst.isBeforeThrone();

const nextKingWar = () => DynastyLogic.inst.m_data.nNextStarTime;

const fourServers = () => warTimesOf(FourServerWarLogic, FourServerWarLogic.inst.getActEndTime());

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

const nextDoubleHours = (now: number) => getRecentDoubleHours(now);

/** What the list shows for escorts, which are always open: the hours in which carts bring double rewards. */
function escortInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const currentHours = getDoubleHours(now);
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
