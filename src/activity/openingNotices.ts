import { HOUR } from '../core/day';
import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { isSeenToday, markSeenToday } from '../core/seenToday';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { openIfFree } from '../core/openWhenFree';
import { Callback } from '../engine/Callback';
import { EscortData } from '../events/EscortData';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { WorldBossData } from '../events/WorldBossData';
import { CharData } from '../player/CharData';
import { FourServerWarLogic } from '../pvp/FourServerWarLogic';
import { AuctionData } from '../shop/AuctionData';
import { type ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { getDataByDefineID } from './heldActivities';
import { popUp } from './popUps';

// Notices that an event has begun or will begin soon.

export type Notice = RowOf<typeof TemplateReader.ACTIVITY_NOW>;

/** Phase of a notice: the last two digits of its id, `STARTED` or `ANNOUNCED`. */
const phaseOf = ({ id }: Pick<Notice, 'id'>): number => id % 100;
/** The event has begun. */
const STARTED = 1;
/** The event will begin soon. */
const ANNOUNCED = 2;
const BOSS_OVER_STATES = [2, 3];
/** Hours of the day at which sieges of cities begin. */
const SIEGE_HOURS = [11, 14, 17];
/** Mode of `NpcCounterattackLogic.isPopPanel` that does not announce a round before it begins. */
const ONLY_RUNNING_ROUNDS = 1;
/** Windows that a notice must not interrupt. */
const AOShieldPanelIdArr: readonly PanelManageIdx[] = [
  PanelManageIdx.ACTIVITY_ARROW,
  PanelManageIdx.ACTIVITY_QA,
  PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP,
  PanelManageIdx.ACTIVITY_OPENING,
  PanelManageIdx.PLAYER_UPLEVEL,
  PanelManageIdx.FUNCTION_OPEN,
];
/** "date:id,id,": notices that the player does not want to see again today. */
const HIDDEN_TODAY_KEY = 'NO_MORE_REMINDERS_TODAY_ACTIVITY_OPENNING';

interface Due {
  /** Server time at which the countdown in the notice begins. */
  start?: number;
  /** Identifies the event if there is no `start`, so that the next event shows its notice again. */
  event?: number;
}

type DueNotice = Due & { notice: Notice };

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
  const { startTime: start } = EscortData.inst.getDoubleHours(now);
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

/** Phase (`STARTED` or `ANNOUNCED`) of each notice that has been shown since the login, by the id of the notice. */
const isShowOpenPrompt = new Map<number, number>();

export const forgetNotices = (): void => isShowOpenPrompt.clear();
export const getNowTmById = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.ACTIVITY_NOW, id);

function isHiddenForToday(id: number): boolean {
  const [date, ids] = (GameLocalStorage.getItem(HIDDEN_TODAY_KEY) ?? '').split(':');
  return date === todayText() && splitList(ids).includes(String(id));
}

const todayText = () => TimeUtil.getDateTimeStr(CharData.time, TimeUtil.ymd);

/** Called when the player selects "not again today" in a notice. */
export function hideForToday(id: number): void {
  const [date, ids = ''] = (GameLocalStorage.getItem(HIDDEN_TODAY_KEY) ?? '').split(':');
  GameLocalStorage.setItem(HIDDEN_TODAY_KEY, `${todayText()}:${date === todayText() ? ids : ''}${id},`);
}

/** Returns the event that a notice announces, or null while the notice is not due. */
function dueOf(notice: Notice, now: number): Due | null {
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

/** Storage key of a notice for one event: after a new login, the player does not see the notice again. */
export const storageKeyOf = ({ id }: Notice, { start, event = start }: Due): string => `notice ${id} ${event}`;

/**
 * The first notice that is due and not shown yet. Forgets notices that are no longer due, so that they are shown again
 * for the next event of their kind.
 */
export function nextNotice(now = CharData.time): DueNotice | null {
  for (const notice of TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_NOW)) {
    const isLocked = !!notice.functionID && !isOpen(notice.functionID);
    if (isHiddenForToday(notice.id) || isLocked || isOutdated(notice)) continue;
    const due = dueOf(notice, now);
    if (due && !wasShown(notice, due)) return { notice, ...due };
    if (!due) isShowOpenPrompt.delete(notice.id);
  }
  return null;
}

/** Whether a notice announces an event although the player has already seen the notice that it has begun. */
function isOutdated(notice: Notice): boolean {
  // The ids of both notices differ only in the phase.
  const noticeOfBeginning = notice.id - ANNOUNCED + STARTED;
  return phaseOf(notice) === ANNOUNCED && !!isShowOpenPrompt.get(noticeOfBeginning);
}

/** Whether the player has seen the notice for this event, since the login or earlier today. */
function wasShown(notice: Notice, due: Due): boolean {
  return isShowOpenPrompt.get(notice.id) === phaseOf(notice) || isSeenToday(storageKeyOf(notice, due));
}

/**
 * Shows the first notice that is due, if the player is not busy. `isAfterLogin` shows it without this check, as one of
 * the automatic windows after a login, which have a limit of their own.
 */
export function ShowActivityOpeningPanel(isAfterLogin = false): boolean {
  return isAfterLogin ? openNoticeAfterLogin() : openIfFree('offer', () => openNoticeOrOffer());
}

/** Opens the notice of an event as one of the windows after a login. Returns whether a notice was due. */
function openNoticeAfterLogin(): boolean {
  return isSceneForNotices() && !mustNoticeWait() && openNextNotice();
}

/**
 * Shows the result of a season, and opens the notice of an event or, if none is due, offers packs. Waits until the
 * windows after a login are over. Returns whether a notice or an offer was opened.
 */
function openNoticeOrOffer(): boolean {
  const { PopPanelLogic, classes } = ManageBasis;
  if (!isSceneForNotices()) return false;
  const areLoginWindowsOver = PopPanelLogic.isStop();
  if (!areLoginWindowsOver) return false;
  showSeasonResult();
  if (mustNoticeWait()) return false;
  const offerPacks = () => classes.TriggerGiftLogic.inst.isPopPanel();
  return openNextNotice() || offerPacks();
}

function isSceneForNotices(): boolean {
  const { CurrSceneID: scene } = ManageBasis.SceneManage;
  return scene !== SceneType.LOGIN && scene !== SceneType.BATTLE;
}

/**
 * Whether no notice may open now. If a new round of the counterattack event has begun, its page opens here, and the
 * notice must wait too.
 */
function mustNoticeWait(): boolean {
  const isCityResetShown = GameDataConfig.IS_RESET_SERVETMISSION;
  return isCityResetShown || openCounterattack() || !maySeeNotices();
}

function openNextNotice(): boolean {
  const next = nextNotice();
  return !!next && openNotice(next);
}

const isAnyOpen = (panels: readonly PanelManageIdx[]): boolean =>
  panels.some((id) => ManageBasis.PanelManage.IsPanelShow(id, true));

/** Whether the player has unlocked the notices and is not in the tutorial or in a window that must not be covered. */
function maySeeNotices(): boolean {
  const isUnlocked = isOpen(FunctionManageIdx.ACTIVITY_OPEN);
  return isUnlocked && !SysGameConfig.GUIDE_ONGOING && !isAnyOpen(AOShieldPanelIdArr);
}

/** Opens the result of a season (contest of four servers) if the player has not seen it. */
function showSeasonResult(): void {
  const { PanelManage, classes } = ManageBasis;
  if (classes.CrossSettlementLogic.inst.isShowSettlement())
    PanelManage.showPanel(PanelManageIdx.COMMON_CROSS_SETTLEMENT);
}

/** Opens the page of the counterattack event if a new round has begun, and returns whether it did. */
function openCounterattack(): boolean {
  const isBusy = isAnyOpen([PanelManageIdx.SERVER_MISSION, PanelManageIdx.ACTIVITY_ARROW]);
  return !isBusy && NpcCounterattackLogic.inst.isPopPanel(ONLY_RUNNING_ROUNDS);
}

/** Opens the window with a notice. The notice counts as seen only if the window was shown, else it is tried again. */
function openNotice(next: DueNotice): boolean {
  const { notice, start } = next;
  const record = ManageBasis.PanelManage.getPanelUIParam(PanelManageIdx.ACTIVITY_OPENING);
  if (!record) return false;
  const markSeen = (_panel: unknown, isShown: boolean) => {
    if (!isShown) return;
    isShowOpenPrompt.set(notice.id, phaseOf(notice));
    // After another login today, the notice of the same event does not open again.
    markSeenToday(storageKeyOf(notice, next));
  };
  Object.assign(record, { ActivityNowID: notice.id, ActivityStartTime: start ?? 0 });
  popUp(PanelManageIdx.ACTIVITY_OPENING, record, { shown: Callback.of(null, markSeen) });
  return true;
}

export function HideAllActivityNotice(): void {
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.ACTIVITY_OPENING);
}
