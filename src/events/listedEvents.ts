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
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { DynastyLogic } from '../court/DynastyLogic';
import { LimitTimeArenaData } from '../pvp/limitArena/LimitTimeArenaData';
import { ActivityArrowLogic } from '../activity/ActivityArrowLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityQALogic } from '../activity/quiz/ActivityQALogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { DAY } from '../core/day';
import { EventTab } from '../core/panelTabs';
import { TaxesLogic } from '../home/taxes/TaxesLogic';
import { BossActivityID } from './boss/bossRules';
import { EscortData } from './EscortData';
import { GodHeroLogic } from './GodHeroLogic';
import { NpcCounterattackLogic } from './NpcCounterattackLogic';
import { EveDemonArmyData } from './EveDemonArmyData';
import { TimeAxisLogic } from './TimeAxisLogic';
import { KingMissions } from './KingMissions';
import { getDoubleHours, getRecentDoubleHours } from './escortDoubleHours';
import { boxesInfo, huntInfo, huntTime, weeklyHunt } from './listedHunts';
import { listedBoss } from './listedBosses';

// The event dialog lists the events of the server. `eventKinds` says for each of them what the list shows:
//
// - `hasNews`: whether there is a red dot.
// - `isHeld`: whether the event is listed at all. Without this function, it always is.
// - `opensAt`: when the event opens next, or `OPEN_NOW`. The earliest event gets a countdown (`isNext`). An event without
//   this function has no known time, and never gets one.
// - `info`: a state with a short text, for example how long a war still lasts.
//
// The rules of wars, bosses and hunts have files of their own (`listedWars.ts`, `listedBosses.ts`, `listedHunts.ts`).
// The quiz and the escorts follow below.

/** All events with a page, by the id of their row. */
export const eventKinds = new Map<number, ListedEvent>([
  [EventTab.WORLD_BOSS, listedBoss(BossActivityID.WMAPBoss)],
  [
    EventTab.ESCORT,
    {
      hasNews: () => EscortData.inst.isShowRedDot(),
      opensAt: (_row, now) => getRecentDoubleHours(now).startTime,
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

/** What the list shows for escorts, which are always open: the hours in which carts bring double rewards. */
function escortInfo(row: EventRow, now: number, isNext: boolean): EventInfo {
  const currentHours = getDoubleHours(now);
  const isDouble = currentHours.startTime > 0;
  if (isDouble) {
    const timeLeft = ComFunConfig.frameTime(currentHours.endTime - now);
    return { state: Notice.RUNS, text: fill(row.now, timeLeft), isDouble };
  }
  const { startTime: start, startStr: from, endStr: until } = getRecentDoubleHours(now);
  const todayText = fill(row.today, from, until);
  const otherDayText = fill(row.showTime, from, until);
  return infoBeforeStart(row, { start, now, isNext, todayText, otherDayText });
}
