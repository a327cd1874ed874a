import { HOUR } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { WorldBossData } from '../events/WorldBossData';
import { CharData } from '../player/CharData';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { AuctionData } from '../shop/auction/AuctionData';
import { type ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { getDataByDefineID } from './heldActivities';
import { getDoubleHours } from '../events/escortDoubleHours';

// Decides when the notice of an event is due. `openingNotices.ts` shows the notices.
//
// A notice is a row of the table `ACTIVITY_NOW`. The last two digits of its id are a phase. Most notices belong to an
// activity: notice 6401 says that activity 64 has begun, notice 6402 that it will begin soon. Notices of other events
// name a function of their own in the column `OpenFun`, which checks whether they are due.

export type Notice = RowOf<typeof TemplateReader.ACTIVITY_NOW>;

/** Phase of a notice: the last two digits of its id, `STARTED` or `ANNOUNCED`. */
export const phaseOf = ({ id }: Pick<Notice, 'id'>): number => id % 100;
/** The event has begun. */
export const STARTED = 1;
/** The event will begin soon. */
export const ANNOUNCED = 2;
const BOSS_OVER_STATES = [2, 3];
/** Hours of the day at which sieges of cities begin. */
const SIEGE_HOURS = [11, 14, 17];

export interface Due {
  /** Server time at which the countdown in the notice begins. */
  start?: number;
  /** Identifies the event if there is no `start`, so that the next event shows its notice again. */
  event?: number;
}

/** Returns the event that a notice announces, or null while the notice is not due. */
export function dueOf(notice: Notice, now: number): Due | null {
  // The id of a notice is 100 times the id of its activity, plus the phase.
  const activity = getDataByDefineID(Math.floor(notice.id / 100));
  if (notice.OpenFun) return openingChecks.get(notice.OpenFun)?.(notice, activity, now) ?? null;
  return activity && dueWith(notice, activity, now);
}

export const isDue = (notice: Notice): boolean => !!dueOf(notice, CharData.time);

/** Returns the start if the notice is due: for `timeLast` seconds after the activity has begun or was announced. */
export function dueWith(notice: Notice, activity: ActivityInfo, now: number): { start: number } | null {
  const isForBeginning = phaseOf(notice) === STARTED;
  const [status, start] = isForBeginning ? [STATUS_RUNNING, activity.startTime] : [STATUS_WAITING, activity.showTime];
  const isDue = activity.status === status && now <= start + notice.timeLast;
  return isDue ? { start } : null;
}

/** Returns the event that the notice announces, or null while the notice is not due. */
type Check = (notice: Notice, activity: ActivityInfo | null, now: number) => Due | null;

/** Auctions: the id of the notice contains the type of the auction. */
const ActivityOpening_OpenFun5: Check = ({ id, timeLast }, _activity, now) => {
  const { auctionType, AuctionEstimatedTime } = AuctionData.inst;
  return auctionType === Math.floor(id / 100) && now <= AuctionEstimatedTime + (timeLast || Infinity)
    ? { event: AuctionEstimatedTime }
    : null;
};

/** World boss: no notice when the boss is defeated or gone. */
const ActivityOpening_OpenFun6: Check = (notice, activity, now) => {
  const { worldBossStatuInfo: status, worldBossInfo } = WorldBossData.inst;
  const isThere = worldBossInfo && !BOSS_OVER_STATES.includes(status?.state ?? 0);
  return activity && isThere ? dueWith(notice, activity, now) : null;
};

/** Escorts: the notice is due in the hours with double rewards. */
const ActivityOpening_OpenFun8: Check = (_notice, _activity, now) => {
  const { startTime: start } = getDoubleHours(now);
  return start ? { start } : null;
};

/** Treasures of the palace: the id of the notice contains the type of the treasure. */
const ActivityOpening_OpenFun9: Check = ({ id }, _activity, now) => {
  const { inst } = ManageBasis.classes.PalaceData;
  const type = Math.floor(id / 10) % 10;
  return inst.TreasureState2(type, now, true) ? { start: inst.getTreasureInfo(type, now)?.OpenTime } : null;
};

/** Sieges of cities by elite troops: the notice is due for an hour after a siege has begun. */
const ActivityOpening_OpenFun10: Check = (_notice, _activity, now) => {
  if (NpcCounterattackLogic.inst.isStart() || !ManageBasis.classes.CityData.inst.getEliteSiege()) return null;
  const today = TimeUtil.getMidNightTime(now);
  const event = SIEGE_HOURS.find((hour) => now >= today + hour * HOUR && now <= today + (hour + 1) * HOUR);
  return event === undefined ? null : { event };
};

/** War of four servers: one notice is due before the war, another one during the war. */
const ActivityOpening_OpenFun11: Check = ({ id }, _activity, now) => {
  const war = FourServerWarLogic.inst;
  if (!war.isOpen()) return null;
  if (id % 100 === STARTED) return now < war.getStarTime() ? { start: war.getActStarTime() } : null;
  return now >= war.getStarTime() && now <= war.getEndTime() ? { start: war.getStarTime() } : null;
};

/** Checks for notices that need more than the times of an activity, by column `OpenFun`. */
export const openingChecks = new Map<string, Check>([
  ['OpenFun5', ActivityOpening_OpenFun5],
  ['OpenFun6', ActivityOpening_OpenFun6],
  ['OpenFun8', ActivityOpening_OpenFun8],
  ['OpenFun9', ActivityOpening_OpenFun9],
  ['OpenFun10', ActivityOpening_OpenFun10],
  ['OpenFun11', ActivityOpening_OpenFun11],
]);
