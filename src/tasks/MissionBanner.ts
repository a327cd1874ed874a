import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { ComAchieveState } from '../ui/widgets/ComAchieveState';
import { GuideMissionData } from './GuideMissionData';
import { ANALYTICS_TYPE, GuideMissionLogic } from './GuideMissionLogic';
import { type GuideMission, kindOf, MissionState, missionRow, isFinal } from './missionRows';

/** Kinds of missions whose banner appears only after the player has closed the rewards. */
const KINDS_WITH_LATE_BANNER = [3, 4, 5, 52, 58];
/** Kinds of missions after which the open panels are not closed. */
const KINDS_THAT_KEEP_PANELS = [62, 74];
/** Player level from which the open panels are never closed. */
const FIRST_LEVEL_THAT_KEEPS_PANELS = 42;
const MS_BETWEEN_CHECKS = 100;

/**
 * The banner for a main mission that the player has just accomplished. Open panels are then closed, so that he can
 * claim the mission in the main interface.
 */
export class MissionBanner {
  /** Accomplished mission whose banner has not been shown yet. */
  private m_objAchieve: GuideMission | null = null;
  /**
   * Order number of the panel opened last (`PanelManage.lastOpened`) when the mission was accomplished. Shows whether
   * the player has opened another panel since.
   */
  private lastPanelAtCompletion = 0;

  /** Shows the banner of an accomplished mission. Some kinds wait until the player has closed a window with rewards. */
  announce(mission: GuideMission): void {
    this.m_objAchieve = mission;
    this.lastPanelAtCompletion = ManageBasis.PanelManage.lastOpened;
    ManageBasis.DataStatistics.TaskUpload(ANALYTICS_TYPE, String(mission.defId), TaskStatus.COMPLETED);
    const kind = kindOf(missionRow(mission.defId));
    const closesPanels = !KINDS_THAT_KEEP_PANELS.includes(kind);
    if (!KINDS_WITH_LATE_BANNER.includes(kind)) this.onShowAchieve(closesPanels);
  }

  /** Called when the player has closed a window with rewards. */
  showLateBanner(): void {
    timer.callLater(this, this.onShowAchieve);
  }

  stop(): void {
    timer.clearAll(this);
  }

  /**
   * Shows the banner of the mission that was accomplished last, and closes the panels that cover the mission bar, so
   * that the player can claim the mission there. After some kinds of missions the panels stay open (`closesPanels`
   * false).
   */
  private onShowAchieve(closesPanels = true): void {
    const mission = this.m_objAchieve;
    this.m_objAchieve = null;
    if (!mission || !GuideMissionData.isClaimable(mission.defId)) return;
    const canClaimNow = this.isClaimUnlocked(mission);
    const leadsToClaim = closesPanels && canClaimNow && mayClosePanels();
    // If the player has opened a panel since he accomplished the mission, no panel is closed.
    if (leadsToClaim) this.closeAllPanels(mission.defId, this.lastPanelAtCompletion);
    openPanel(PanelManageIdx.COMMON_ACHIEVE, {
      tab: ComAchieveState.TASK,
      strTitle: missionRow(mission.defId)?.describe ?? '',
    });
  }

  /** Closes all panels, so that the player can claim the mission in the main interface. */
  private closeAllPanels(missionId: number, lastPanelAtCompletion: number): void {
    const { PanelManage } = ManageBasis;
    if (!GuideMissionData.isClaimable(missionId)) return;
    const mustWait = PanelManage.isShowingPrizes || Requests.isWaiting;
    if (mustWait) timer.once(MS_BETWEEN_CHECKS, this, this.closeAllPanels, [missionId, lastPanelAtCompletion]);
    else if (mayClosePanels() && !isPanelInUse(lastPanelAtCompletion)) PanelManage.hideAllNoMainUI();
  }

  /** The last mission of a chapter can be claimed only after the others. */
  private isClaimUnlocked({ defId }: GuideMission): boolean {
    return !isFinal(defId) || this.checkOtherFinish();
  }

  private checkOtherFinish(): boolean {
    return GuideMissionLogic.ordinaryMissions.every(({ state }) => state !== MissionState.OPEN);
  }
}

const isWriting = () => !!stage.keyboardFocus || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.CHAT_WND);
const mayClosePanels = () =>
  CharData.lv < FIRST_LEVEL_THAT_KEEPS_PANELS && !SysGameConfig.GUIDE_ONGOING && !isWriting();

/**
 * Whether the player needs an open panel: a notice, a panel that he has opened since the mission was accomplished, or
 * the mission window, where he can claim the mission too.
 */
function isPanelInUse(lastPanelAtCompletion: number): boolean {
  const { PanelManage } = ManageBasis;
  const hasOpenedPanel = PanelManage.hasWindowSince(lastPanelAtCompletion);
  const isInMissionWindow = PanelManage.frontWindow === PanelManageIdx.GUIDE_MISSION_DETAIL;
  return isNoticeOpen() || hasOpenedPanel || isInMissionWindow;
}

/** Whether the notice of a new level or function is open, which the player must be able to read. */
const isNoticeOpen = () =>
  [PanelManageIdx.PLAYER_UPLEVEL, PanelManageIdx.FUNCTION_OPEN].some((id) => ManageBasis.PanelManage.IsPanelShow(id));
