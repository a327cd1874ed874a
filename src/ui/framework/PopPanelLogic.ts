import { ComPublicData } from '../../core/ComPublicData';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { mayInterrupt } from '../../core/mayInterrupt';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';

/** Seconds between two pop-ups once the player has seen `m_nMaxShowValue` of them since the login. */
const SECONDS_BETWEEN_POPUPS = 300;
/** Number of the picture story that introduces a season (contest of four servers). */
const SEASON_CARTOON = 1;
/** `c_style` of the window `LEGION_JOIN` if it opens without a tap, to suggest joining a legion. */
const SUGGESTION_STYLE = 1;

// Values of the parameter `show`.
const SHOW = true;
const ONLY_PRELOAD = false;

export enum PopUpState {
  IDLE,
  /** The UI packages that the pop-ups need are being preloaded. */
  COLLECTED,
  SHOWING,
  STOPPED,
}

/**
 * Opens a few pop-ups after a login, one after another.
 *
 * While the first scene is loading, `popPanel(false)` collects the UI packages that the pop-ups need. When the scene is
 * visible, `popPanel(true)` opens them: `popInOrder` asks all features for their pop-ups, and `pop` adds each to a chain,
 * in which the next one opens when the player closes the one before. `stopPopPanel` ends the chain.
 */
export class PopPanelLogic {
  private static _inst: PopPanelLogic | null = null;

  readonly m_nMaxShowValue = 3;
  /** Number of pop-ups that may still open after this login. */
  m_nCount = 3;
  m_nState = PopUpState.IDLE;
  /** True while `popPanel` runs. Other features then pass their pop-ups to `pop` and do not open them themselves. */
  m_isPreviewPanel = false;
  /** Ids of the pop-ups in the order in which they open. */
  readonly m_aryPreviewPanelID: number[] = [];
  /** UI packages of the expected pop-ups, collected by `popPanel(false)`. */
  m_aryPreloadingRes: string[] = [];
  /** Number of pop-ups since the login that the player did not ask for, and the server time of the last one. */
  private popUpCount = 0;
  private lastPopUpTime = 0;

  static get inst(): PopPanelLogic {
    return (PopPanelLogic._inst ??= new PopPanelLogic());
  }

  /** Called when the player logs out: the next login has its own pop-ups. */
  clearData(): void {
    ManageBasis.PanelManage.successivelyDelete(SuccessivelyShowPanelType.LOGIN_ACTIVITY);
    this.m_nState = PopUpState.IDLE;
    this.m_nCount = this.m_nMaxShowValue;
    this.m_aryPreloadingRes = [];
    this.m_aryPreviewPanelID.length = 0;
    this.m_isPreviewPanel = false;
    this.popUpCount = 0;
  }

  /**
   * Whether another pop-up may open: the player has seen fewer than `m_nMaxShowValue` since the login, or the last one
   * was long enough ago.
   */
  admitsAnother(): boolean {
    return (
      this.popUpCount < this.m_nMaxShowValue || ManageBasis.CharData.time - this.lastPopUpTime >= SECONDS_BETWEEN_POPUPS
    );
  }

  /** Called for each pop-up that the player did not ask for. */
  countPopUp(): void {
    this.popUpCount++;
    this.lastPopUpTime = ManageBasis.CharData.time;
  }

  /** Whether this login opens no further pop-ups. */
  isStop(): boolean {
    return this.m_nCount <= 0;
  }

  /**
   * Ends the pop-ups after the login, because the last one has closed or the player has left them. From now on, notices
   * of server missions and events may open.
   */
  stopPopPanel(): void {
    this.m_nCount = 0;
    this.m_nState = PopUpState.STOPPED;
    this.m_isPreviewPanel = false;
    this.m_aryPreviewPanelID.length = 0;
    ManageBasis.PanelManage.successivelyDelete(SuccessivelyShowPanelType.LOGIN_ACTIVITY);
    ManageBasis.classes.ServerMissionLogic.inst.openInspectPop();

    // Shows a notice whenever an event begins.
    const events = ManageBasis.ActivityLogic;
    const isWatching = events?.ActivityOpeningTime;
    if (!events || isWatching) return;
    events.ActivityOpeningTime = true;
    events.HideAllActivityNotice();
    timer.loop(1000, events, events.ShowActivityOpeningPanel);
  }

  /** Called when all windows were closed. If a login pop-up was among them, the remaining ones are cancelled. */
  closedWithAll(panels: readonly number[]): void {
    if (this.m_nState === PopUpState.SHOWING && this.m_aryPreviewPanelID.some((id) => panels.includes(id)))
      this.stopPopPanel();
  }

  /**
   * Called with `show` when the first scene after a login is visible: opens the pop-ups. Called without `show` while
   * that scene is loading: collects the UI packages of the pop-ups.
   */
  popPanel(show = true): void {
    if (this.isStop()) return;
    if (!show) {
      this.m_nState = PopUpState.COLLECTED;
      this.m_aryPreloadingRes = [];
      this.m_nCount = this.m_nMaxShowValue;
      this.popInOrder(ONLY_PRELOAD);
      // The pop-ups were counted but not opened, so all of them may still open.
      this.m_nCount = this.m_nMaxShowValue;
      return;
    }

    this.m_nState = PopUpState.SHOWING;
    const hasJustLoggedIn = ManageBasis.SceneManage.PreviousSceneID === SceneType.LOGIN;
    const hasPopUps = mayInterrupt() && hasJustLoggedIn && this.popInOrder(SHOW);
    // Each new scene calls `popPanel`. With a count of 0, this call opens nothing.
    if (hasPopUps) this.m_nCount = 0;
    else this.stopPopPanel();
  }

  /**
   * Opens a pop-up: the first one at once, each other one when the player closes the one before. Without `show`, only
   * adds the panel's UI packages to the files to preload.
   */
  pop(show: boolean, id: PanelManageIdx, record: ComPublicData | null = null, opened: Callback | null = null): void {
    const { PanelManage } = ManageBasis;
    if (!show) {
      this.m_aryPreloadingRes.push(...(PanelManage.getPanelData(id)?.resName ?? []));
      return;
    }
    if (!this.admitsAnother()) return;
    this.countPopUp();
    const { m_aryPreviewPanelID: popUps } = this;
    const isFirst = !popUps.length;
    if (isFirst) PanelManage.showUnasked(id, record, opened);
    popUps.push(id);
    // Whenever the player closes one of `popUps`, the next one of this chain opens.
    PanelManage.successivelyShowPanel(SuccessivelyShowPanelType.LOGIN_ACTIVITY, id, record, opened, popUps);
  }

  /**
   * Opens the pop-ups of all features, the most important ones first. Without `show`, only preloads them. Returns
   * whether there are any.
   */
  private popInOrder(show: boolean): boolean {
    // Features pass their pop-ups to `pop` and do not open them themselves while this is true.
    this.m_isPreviewPanel = true;
    const hasNewChapter = ManageBasis.classes.ServerMissionLogic.inst.popPanelPrelude(show);
    if (hasNewChapter) this.m_nCount--;
    const isCityResetShown = this.popCityReset(show);
    this.popSeasonCartoon(show);
    this.popHomeNews(show);
    this.popSeasonResults(show);
    this.popActivities(show);
    // The animation of a city reset opens the window of the server missions itself.
    if (!isCityResetShown) this.popServerMissions(show);
    this.m_isPreviewPanel = false;
    // Each pop-up has lowered the number of those that may still open.
    const hasPopUps = this.m_nCount !== this.m_nMaxShowValue;
    return hasPopUps;
  }

  /** Whether the limit of pop-ups after this login is not reached yet. */
  private get mayOpenMore(): boolean {
    return this.m_nCount > 0;
  }

  /** Opens a pop-up that counts towards the limit of this login. Without `show`, only preloads it. */
  private popCounted(show: boolean, id: PanelManageIdx, record: ComPublicData | null = null): void {
    this.m_nCount--;
    this.pop(show, id, record);
  }

  /** Opens the window of the server missions, usually once a day. Without `show`, only preloads it. */
  private popServerMissions(show: boolean): void {
    const isPopUp = this.mayOpenMore && ManageBasis.classes.ServerMissionLogic.inst.popPanel(show);
    if (isPopUp) this.m_nCount--;
  }

  /**
   * Shows an animation if legions have lost their cities since the player's last visit. At its end, the animation opens
   * the window of the server missions. Without `show`, only preloads both. Returns whether there is such an animation.
   */
  private popCityReset(show: boolean): boolean {
    const serverMissions = ManageBasis.classes.ServerMissionLogic.inst;
    const hasAnimation = serverMissions.popPanelPreludeReset(show);
    if (!hasAnimation) return false;
    const animationAndMissions = 2;
    this.m_nCount -= animationAndMissions;
    // The next pop-up opens when the player closes the window of the server missions.
    if (show) this.m_aryPreviewPanelID.push(PanelManageIdx.SERVER_MISSION);
    else serverMissions.popPanel(ONLY_PRELOAD);
    return true;
  }

  /** Shows the introduction to a season (contest of four servers). Without `show`, only preloads it. */
  private popSeasonCartoon(show: boolean): void {
    const { classes } = ManageBasis;
    if (!isSeason() || !classes.CrossCartoonData.inst.IsShowCrossCartoon(SEASON_CARTOON)) return;
    const record = Object.assign(new ComPublicData(), { tab: SEASON_CARTOON });
    this.popCounted(show, PanelManageIdx.COMMON_CROSS_CARTOON, record);
  }

  /**
   * Shows what was built automatically while the player was offline, and suggests to join a legion. Without `show`,
   * only preloads these windows.
   */
  private popHomeNews(show: boolean): void {
    const { classes, PanelManage } = ManageBasis;
    if (classes.BuildData.instance.isHaveAutoCreateResult())
      this.popCounted(show, PanelManageIdx.BUILD_AUTO_CREATE_RESULT);
    if (classes.LegionData.isNeedPopJoinLegion()) {
      const record = PanelManage.getPanelUIParam(PanelManageIdx.LEGION_JOIN);
      if (record) Object.assign(record, { c_style: SUGGESTION_STYLE });
      // The suggestion is not counted, because it has a limit of its own.
      this.pop(show, PanelManageIdx.LEGION_JOIN, record);
    }
  }

  /**
   * Shows the daily report of a season, unless the player has hidden it for today, and the result of a past season.
   * Without `show`, only preloads these windows.
   */
  private popSeasonResults(show: boolean): void {
    const { classes } = ManageBasis;
    const isHiddenToday = GameLocalStorage.getItem('CrossReport') === classes.CrossReport.getCurTimeDay();
    const isReportDue = isSeason() && classes.FourWarWgbyLogic.hasReport() && !isHiddenToday;
    if (this.mayOpenMore && isReportDue) this.popCounted(show, PanelManageIdx.COMMON_CROSS_REPORT);
    if (this.mayOpenMore && classes.CrossSettlementLogic.inst.isShowSettlement())
      this.popCounted(show, PanelManageIdx.COMMON_CROSS_SETTLEMENT);
  }

  /** Opens the activities that were chosen as pop-ups. Without `show`, only preloads them. */
  private popActivities(show: boolean): void {
    const { ActivityLogic } = ManageBasis;
    if (!ActivityLogic) return;
    // Chooses the activities that are opened or preloaded below.
    ActivityLogic.getPopActID();
    if (!show) {
      ActivityLogic.getPreloadingResources();
      return;
    }

    // Shows the notice of an event that begins. If there is none, opens activities until the limit is reached.
    const isAfterLogin = true;
    const isNoticeShown = this.mayOpenMore && ActivityLogic.ShowActivityOpeningPanel(SHOW, isAfterLogin);
    if (isNoticeShown) {
      this.m_nCount--;
      return;
    }
    /** Returns false if no activity is left. */
    const openNextActivity = () => ActivityLogic.isPopPanel();
    while (this.mayOpenMore && openNextActivity()) this.m_nCount--;
  }
}

/** Whether a season (contest of four servers) is running. */
const isSeason = (): boolean => !!ManageBasis.CrossServerLogic?.isCrossService();
