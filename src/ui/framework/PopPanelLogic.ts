import { ComPublicData } from '../../core/ComPublicData';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { mayInterrupt } from '../../core/mayInterrupt';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import type { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';

/** After as many pop-ups as a login may bring, seconds of rest before each other one. */
const REST = 300;

/** The few pop-ups after a login, one after another; a first run only collects what they need. */
export class PopPanelLogic {
  private static _inst: PopPanelLogic | null = null;

  readonly m_nMaxShowValue = 3;
  m_nCount = 3;
  /** 1 collected, 2 showing, 3 stopped. */
  m_nState = 0;
  m_isPreviewPanel = false;
  readonly m_aryPreviewPanelID: number[] = [];
  m_aryPreloadingRes: string[] = [];
  /** What has come unasked since the login, and when the last of it came. */
  private unasked = 0;
  private lastUnasked = 0;

  static get inst(): PopPanelLogic {
    return (PopPanelLogic._inst ??= new PopPanelLogic());
  }

  clearData(): void {
    ManageBasis.PanelManage.successivelyDelete(SuccessivelyShowPanelType.LOGIN_ACTIVITY);
    this.m_nState = 0;
    this.m_nCount = this.m_nMaxShowValue;
    this.m_aryPreloadingRes = [];
    this.m_aryPreviewPanelID.length = 0;
    this.m_isPreviewPanel = false;
    this.unasked = 0;
  }

  /** Whether one more may come up by itself without becoming a nuisance. */
  admitsAnother(): boolean {
    return this.unasked < this.m_nMaxShowValue || ManageBasis.CharData.time - this.lastUnasked >= REST;
  }

  countUnasked(): void {
    this.unasked++;
    this.lastUnasked = ManageBasis.CharData.time;
  }

  isStop(): boolean {
    return this.m_nCount <= 0;
  }

  stopPopPanel(): void {
    this.m_nCount = 0;
    this.m_nState = 3;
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

  /** Whoever leaves a pop-up for something that closes all windows has had his news. */
  closedWithAll(panels: readonly number[]): void {
    if (this.m_nState === 2 && this.m_aryPreviewPanelID.some((id) => panels.includes(id))) this.stopPopPanel();
  }

  popPanel(show = true): void {
    if (this.m_nCount <= 0) return;
    this.m_nState = show ? 2 : 1;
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
    this.run(show);
    if (!show) this.m_nCount = this.m_nMaxShowValue;
    else if (this.m_nCount === this.m_nMaxShowValue) this.stopPopPanel();
    else this.m_nCount = 0;
    this.m_isPreviewPanel = false;
  }

  /** Shows it now when it is the first, else after the others; without `show` only its packages are noted. */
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

  private run(show: boolean): void {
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
    const season = !!CrossServerLogic?.isCrossService();
    if (season && classes.CrossCartoonData.inst.IsShowCrossCartoon(1)) {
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
    const reported = GameLocalStorage.getItem('CrossReport') === classes.CrossReport.getCurTimeDay();
    if (this.m_nCount > 0 && season && classes.FourWarWgbyLogic.hasReport() && !reported) {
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
