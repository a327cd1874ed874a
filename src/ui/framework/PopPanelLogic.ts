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

export enum PopUpState {
  IDLE,
  /** The UI packages that the pop-ups need are being preloaded. */
  COLLECTED,
  SHOWING,
  STOPPED,
}

/**
 * Opens a few pop-ups after a login, one after another. `popPanel(false)` opens nothing: it only collects the names of
 * the UI packages that the pop-ups need, so that these files can be preloaded.
 */
export class PopPanelLogic {
  private static _inst: PopPanelLogic | null = null;

  readonly m_nMaxShowValue = 3;
  m_nCount = 3;
  m_nState = PopUpState.IDLE;
  m_isPreviewPanel = false;
  readonly m_aryPreviewPanelID: number[] = [];
  m_aryPreloadingRes: string[] = [];
  /** Number of pop-ups since the login that the player did not ask for, and the server time of the last one. */
  private popUpCount = 0;
  private lastPopUpTime = 0;

  static get inst(): PopPanelLogic {
    return (PopPanelLogic._inst ??= new PopPanelLogic());
  }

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

  countUnasked(): void {
    this.popUpCount++;
    this.lastPopUpTime = ManageBasis.CharData.time;
  }

  isStop(): boolean {
    return this.m_nCount <= 0;
  }

  stopPopPanel(): void {
    this.m_nCount = 0;
    this.m_nState = PopUpState.STOPPED;
    this.m_isPreviewPanel = false;
    this.m_aryPreviewPanelID.length = 0;
    ManageBasis.PanelManage.successivelyDelete(SuccessivelyShowPanelType.LOGIN_ACTIVITY);
    ManageBasis.classes.ServerMissionLogic.inst.openInspectPop();
    const activities = ManageBasis.ActivityLogic;
    if (!activities || activities.ActivityOpeningTime) return;
    activities.ActivityOpeningTime = true;
    activities.HideAllActivityNotice();
    timer.loop(1000, activities, activities.ShowActivityOpeningPanel);
  }

  /** Called when all windows were closed. If a login pop-up was among them, the remaining ones are cancelled. */
  closedWithAll(panels: readonly number[]): void {
    if (this.m_nState === PopUpState.SHOWING && this.m_aryPreviewPanelID.some((id) => panels.includes(id)))
      this.stopPopPanel();
  }

  popPanel(show = true): void {
    if (this.m_nCount <= 0) return;
    this.m_nState = show ? PopUpState.SHOWING : PopUpState.COLLECTED;
    if (show) {
      if (!mayInterrupt() || ManageBasis.SceneManage.PreviousSceneID !== SceneType.LOGIN) {
        this.stopPopPanel();
        return;
      }
    } else {
      this.m_nCount = this.m_nMaxShowValue;
      this.m_aryPreloadingRes = [];
    }
    this.m_isPreviewPanel = true;
    this.collectOrShow(show);
    if (!show) this.m_nCount = this.m_nMaxShowValue;
    else if (this.m_nCount === this.m_nMaxShowValue) this.stopPopPanel();
    else this.m_nCount = 0;
    this.m_isPreviewPanel = false;
  }

  /**
   * Opens the panel at once if it is the first pop-up, otherwise after the others. Without `show`, only adds the
   * panel's UI packages to the files to preload.
   */
  pop(show: boolean, id: PanelManageIdx, record: ComPublicData | null = null, shown: Callback | null = null): void {
    const { PanelManage } = ManageBasis;
    if (!show) {
      this.m_aryPreloadingRes.push(...(PanelManage.getPanelData(id)?.resName ?? []));
      return;
    }
    if (!this.admitsAnother()) return;
    this.countUnasked();
    if (!this.m_aryPreviewPanelID.length) PanelManage.showUnasked(id, record, shown);
    PanelManage.successivelyShowPanel(
      SuccessivelyShowPanelType.LOGIN_ACTIVITY,
      id,
      record,
      shown,
      this.m_aryPreviewPanelID,
    );
    this.m_aryPreviewPanelID.push(id);
  }

  private collectOrShow(show: boolean): void {
    const { classes, ActivityLogic, CrossServerLogic } = ManageBasis;
    const mission = classes.ServerMissionLogic.inst;
    let missionAllowed = true;
    if (mission.popPanelPrelude(show)) this.m_nCount--;
    if (mission.popPanelPreludeReset(show)) {
      this.m_nCount -= 2;
      missionAllowed = false;
      if (show) this.m_aryPreviewPanelID.push(PanelManageIdx.SERVER_MISSION);
      else mission.popPanel(false);
    }
    const isSeason = !!CrossServerLogic?.isCrossService();
    if (isSeason && classes.CrossCartoonData.inst.IsShowCrossCartoon(1)) {
      this.m_nCount--;
      this.pop(show, PanelManageIdx.COMMON_CROSS_CARTOON, Object.assign(new ComPublicData(), { tab: 1 }));
    }
    if (classes.BuildData.instance.isHaveAutoCreateResult()) {
      this.m_nCount--;
      if (show) this.pop(show, PanelManageIdx.BUILD_AUTO_CREATE_RESULT);
    }
    if (classes.LegionData.isNeedPopJoinLegion()) {
      const record = ManageBasis.PanelManage.getPanelUIParam(PanelManageIdx.LEGION_JOIN);
      this.pop(show, PanelManageIdx.LEGION_JOIN, record && Object.assign(record, { c_style: 1 }));
    }
    const wasReportShown = GameLocalStorage.getItem('CrossReport') === classes.CrossReport.getCurTimeDay();
    if (this.m_nCount > 0 && isSeason && classes.FourWarWgbyLogic.hasReport() && !wasReportShown) {
      this.m_nCount--;
      this.pop(show, PanelManageIdx.COMMON_CROSS_REPORT);
    }
    if (this.m_nCount > 0 && classes.CrossSettlementLogic.inst.isShowSettlement()) {
      this.m_nCount--;
      this.pop(show, PanelManageIdx.COMMON_CROSS_SETTLEMENT);
    }
    ActivityLogic?.getPopActID();
    if (!show) {
      ActivityLogic?.getPreloadingResources();
    } else if (this.m_nCount > 0 && ActivityLogic?.ShowActivityOpeningPanel(true, true)) {
      this.m_nCount--;
    } else {
      while (this.m_nCount > 0 && ActivityLogic?.isPopPanel()) this.m_nCount--;
    }
    if (this.m_nCount > 0 && missionAllowed && mission.popPanel(show)) this.m_nCount--;
  }
}
