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
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { openIfFree } from '../core/openWhenFree';
import { Callback } from '../engine/Callback';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { CharData } from '../player/CharData';
import { ANNOUNCED, type Due, dueOf, type Notice, phaseOf, STARTED } from './openingChecks';
import { popUp } from './popUps';

// Notices that an event has begun or will begin soon. A notice is a row of the table `ACTIVITY_NOW`. `openingChecks.ts`
// decides which notices are due.
//
// `ShowActivityOpeningPanel` is called after a login, and from then on every second. It opens the first notice that is
// due. The player sees each notice once for each event.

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

type DueNotice = Due & { notice: Notice };

/** Phase (`STARTED` or `ANNOUNCED`) of each notice that has been shown since the login, by the id of the notice. */
const isShowOpenPrompt = new Map<number, number>();

export const forgetNotices = (): void => isShowOpenPrompt.clear();
export const getNowTmById = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.ACTIVITY_NOW, id);

/**
 * Shows the first notice that is due, if the player is not busy. `isAfterLogin` shows it without this check, as one of
 * the automatic windows after a login, which have a limit of their own.
 */
export function ShowActivityOpeningPanel(isAfterLogin = false): boolean {
  return isAfterLogin ? openNoticeAfterLogin() : openIfFree('offer', openNoticeOrOffer);
}

/** Opens the notice of an event as one of the windows after a login. Returns whether a notice was due. */
function openNoticeAfterLogin(): boolean {
  const isCityResetShown = GameDataConfig.IS_RESET_SERVETMISSION;
  if (!isSceneForNotices() || isCityResetShown || openCounterattack()) return false;
  return maySeeNotices() && openNextNotice();
}

function isSceneForNotices(): boolean {
  const { CurrSceneID: scene } = ManageBasis.SceneManage;
  return scene !== SceneType.LOGIN && scene !== SceneType.BATTLE;
}

/** Opens the notice of an event or, if none is due, offers packs. Returns whether it has opened one of them. */
function openNoticeOrOffer(): boolean {
  const { PanelManage, PopPanelLogic, classes } = ManageBasis;
  const areLoginWindowsOver = () => PopPanelLogic.isStop();
  if (!isSceneForNotices() || !areLoginWindowsOver()) return false;

  // The result of a season (contest of four servers) does not wait for a notice.
  if (classes.CrossSettlementLogic.inst.isShowSettlement())
    PanelManage.showPanel(PanelManageIdx.COMMON_CROSS_SETTLEMENT);

  if (openCounterattack() || !maySeeNotices()) return false;
  const offerPacks = () => classes.TriggerGiftLogic.inst.isPopPanel();
  return openNextNotice() || offerPacks();
}

/**
 * Opens the page of the counterattack event if a new round has begun. Returns whether it did: then no notice may open.
 */
function openCounterattack(): boolean {
  const isBusy = isAnyOpen([PanelManageIdx.SERVER_MISSION, PanelManageIdx.ACTIVITY_ARROW]);
  return !isBusy && NpcCounterattackLogic.inst.isPopPanel(ONLY_RUNNING_ROUNDS);
}

/** Whether the player has unlocked the notices and is not in the tutorial or in a window that must not be covered. */
function maySeeNotices(): boolean {
  const isUnlocked = isOpen(FunctionManageIdx.ACTIVITY_OPEN);
  return isUnlocked && !SysGameConfig.GUIDE_ONGOING && !isAnyOpen(AOShieldPanelIdArr);
}

const isAnyOpen = (panels: readonly PanelManageIdx[]): boolean =>
  panels.some((id) => ManageBasis.PanelManage.IsPanelShow(id, true));

/** Opens the window with the next notice, and returns whether one was due. */
function openNextNotice(): boolean {
  const next = nextNotice();
  const record = next && ManageBasis.PanelManage.getPanelUIParam(PanelManageIdx.ACTIVITY_OPENING);
  if (!record) return false;

  const { notice, start } = next;
  Object.assign(record, { ActivityNowID: notice.id, ActivityStartTime: start ?? 0 });
  const markSeen = (_panel: unknown, isShown: boolean) => {
    // A notice that was not shown is tried again.
    if (!isShown) return;
    isShowOpenPrompt.set(notice.id, phaseOf(notice));
    // After another login today, the notice of the same event does not open again.
    markSeenToday(storageKeyOf(notice, next));
  };
  popUp(PanelManageIdx.ACTIVITY_OPENING, record, { shown: Callback.of(null, markSeen) });
  return true;
}

export function HideAllActivityNotice(): void {
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.ACTIVITY_OPENING);
}

// Choice of the next notice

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

/** Storage key of a notice for one event: after a new login, the player does not see the notice again. */
export const storageKeyOf = ({ id }: Notice, { start, event = start }: Due): string => `notice ${id} ${event}`;

function isHiddenForToday(id: number): boolean {
  const [date, ids] = (GameLocalStorage.getItem(HIDDEN_TODAY_KEY) ?? '').split(':');
  return date === todayText() && splitList(ids).includes(String(id));
}

/** Called when the player selects "not again today" in a notice. */
export function hideForToday(id: number): void {
  const [date, ids = ''] = (GameLocalStorage.getItem(HIDDEN_TODAY_KEY) ?? '').split(':');
  GameLocalStorage.setItem(HIDDEN_TODAY_KEY, `${todayText()}:${date === todayText() ? ids : ''}${id},`);
}

const todayText = () => TimeUtil.getDateTimeStr(CharData.time, TimeUtil.ymd);
