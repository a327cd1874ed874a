import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { openIfFree } from '../core/openWhenFree';
import { Callback } from '../engine/Callback';
import { getIsAutoShowMicro } from './channel/autoShowMicro';
import { popUp } from './popUps';
import { markShown, nextNotice } from './dueNotices';
import { CounterattackPopUp } from '../events/CounterattackPopUp';

// Opens notices that an event has begun or will begin soon. `ShowActivityOpeningPanel` is called after a login, and
// from then on every second. It opens the next notice (`dueNotices`), but never interrupts the player.

/** Mode of `CounterattackPopUp.isPopPanel` that does not announce a round before it begins. */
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

export const getNowTmById = (id: number | string) => TemplateReader.getTemplateById(TemplateReader.ACTIVITY_NOW, id);

/**
 * Shows the first notice that is due, if the player is not busy. `isAfterLogin` shows it without this check, as one of
 * the automatic windows after a login, which have a limit of their own. Returns whether it has opened a window.
 */
export function ShowActivityOpeningPanel(isAfterLogin = false): boolean {
  if (isAfterLogin) return openNoticeAfterLogin();
  // Invites players in a browser to the desktop program, once in each login.
  getIsAutoShowMicro();
  return openIfFree('offer', openNoticeOrOffer);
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
  return !isBusy && CounterattackPopUp.isPopPanel(ONLY_RUNNING_ROUNDS);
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
    if (isShown) markShown(next);
  };
  popUp(PanelManageIdx.ACTIVITY_OPENING, record, { shown: Callback.of(null, markSeen) });
  return true;
}

export function HideAllActivityNotice(): void {
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.ACTIVITY_OPENING);
}
