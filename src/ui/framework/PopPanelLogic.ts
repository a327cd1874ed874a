import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { ONLY_PRELOAD, popInOrder, SHOW } from './loginPopUps';
import { mayInterrupt } from '../../core/mayInterrupt';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';

export enum PopUpState {
  IDLE,
  /** `popPanel(false)` has collected the UI packages that the pop-ups need. */
  COLLECTED,
  SHOWING,
  STOPPED,
}

/**
 * Opens a few pop-ups after a login, one after another.
 *
 * While the first scene is loading, `popPanel(false)` collects the UI packages that the pop-ups need. When the scene is
 * visible, `popPanel(true)` opens them: `popInOrder` passes the pop-ups of all features to `pop`, which adds each to a
 * chain, in which the next one opens when the player closes the one before. `stopPopPanel` ends the chain.
 *
 * Two limits apply: `m_nCount` is the number of pop-ups that this login may still open. `rateLimit` also holds for later
 * windows that the player did not ask for.
 */
export class PopPanelLogic {
  private static _inst: PopPanelLogic | null = null;

  readonly m_nMaxShowValue = 3;
  /** How many pop-ups this login may still open. 0 ends them: then `isStop` is true, and `popPanel` does nothing. */
  m_nCount = 3;
  /** `STOPPED` when the last pop-up has closed. `isStop` is true earlier: when the pop-ups have opened or wait for it. */
  m_nState = PopUpState.IDLE;
  /** `popInOrder` sets this while it runs. Features then pass their pop-ups to `pop` and do not open them themselves. */
  m_isPreviewPanel = false;
  /** Ids of the pop-ups in the order in which they open. */
  readonly m_aryPreviewPanelID: number[] = [];
  /** UI packages of the expected pop-ups, collected by `popPanel(false)`. */
  m_aryPreloadingRes: string[] = [];
  readonly rateLimit = new PopUpRateLimit(this.m_nMaxShowValue);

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
    this.rateLimit.clear();
  }

  /** Whether this login may open no further pop-ups. */
  isStop(): boolean {
    return this.m_nCount <= 0;
  }

  /**
   * Ends the pop-ups after the login, because the last one has closed or the player has left them. Only now may notices
   * of server missions and events open.
   */
  stopPopPanel(): void {
    this.m_nCount = 0;
    this.m_nState = PopUpState.STOPPED;
    this.m_isPreviewPanel = false;
    this.m_aryPreviewPanelID.length = 0;
    ManageBasis.PanelManage.successivelyDelete(SuccessivelyShowPanelType.LOGIN_ACTIVITY);
    // Opens a window whenever a server mission begins.
    ManageBasis.classes.ServerMissionLogic.inst.openInspectPop();
    startEventNotices();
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
      popInOrder(this, ONLY_PRELOAD);
      // `popInOrder` has counted the pop-ups but not opened them, so all of them may still open.
      this.m_nCount = this.m_nMaxShowValue;
      return;
    }

    this.m_nState = PopUpState.SHOWING;
    const hasJustLoggedIn = ManageBasis.SceneManage.PreviousSceneID === SceneType.LOGIN;
    const hasPopUps = mayInterrupt() && hasJustLoggedIn && popInOrder(this, SHOW);
    // Each new scene calls `popPanel`. With a count of 0, this call opens nothing.
    if (hasPopUps) this.m_nCount = 0;
    else this.stopPopPanel();
  }

  /**
   * Opens a pop-up: the first one at once, each other one when the player closes the one before. Without `show`, only
   * adds the panel's UI packages to the files to preload. The caller counts the pop-up in `m_nCount`.
   */
  pop(show: boolean, id: PanelManageIdx, record: ComPublicData | null = null, opened: Callback | null = null): void {
    const { PanelManage } = ManageBasis;
    if (!show) {
      this.m_aryPreloadingRes.push(...(PanelManage.getPanelData(id)?.resName ?? []));
      return;
    }
    if (!this.rateLimit.admitsAnother()) return;
    this.rateLimit.countPopUp();
    const { m_aryPreviewPanelID: popUps } = this;
    const isFirst = !popUps.length;
    if (isFirst) PanelManage.showUnasked(id, record, opened);
    popUps.push(id);
    // Whenever the player closes one of `popUps`, the next one of this chain opens. The chain skips the first pop-up,
    // which is open already.
    PanelManage.successivelyShowPanel(SuccessivelyShowPanelType.LOGIN_ACTIVITY, id, record, opened, popUps);
  }
}

/** From now on, shows a notice whenever an event begins. */
function startEventNotices(): void {
  const events = ManageBasis.ActivityLogic;
  // Despite its name, a flag.
  const isWatching = events?.ActivityOpeningTime;
  if (!events || isWatching) return;
  events.ActivityOpeningTime = true;
  events.HideAllActivityNotice();
  timer.loop(1000, events, events.ShowActivityOpeningPanel);
}

const SECONDS_BETWEEN_POPUPS = 300;

/**
 * Limits how often windows open that the player did not ask for, such as advertisements of events: after the first few
 * since the login, only one every five minutes.
 */
export class PopUpRateLimit {
  /** Number of these pop-ups since the login, and the server time of the last one. */
  private count = 0;
  private lastTime = 0;

  constructor(private readonly firstFew: number) {}

  admitsAnother(): boolean {
    return this.count < this.firstFew || ManageBasis.CharData.time - this.lastTime >= SECONDS_BETWEEN_POPUPS;
  }

  countPopUp(): void {
    this.count++;
    this.lastTime = ManageBasis.CharData.time;
  }

  /** Called when the player logs out. */
  clear(): void {
    this.count = 0;
  }
}
