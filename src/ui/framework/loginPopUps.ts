import { ComPublicData } from '../../core/ComPublicData';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { PopPanelLogic } from './PopPanelLogic';

// The pop-ups after a login, such as the daily report of a season. `PopPanelLogic` opens them one after another.

/** Number of the picture story that introduces a season (contest of four servers). */
const SEASON_CARTOON = 1;
/** `c_style` of the window `LEGION_JOIN` if it opens without a tap, to suggest joining a legion. */
const SUGGESTION_STYLE = 1;

// Values of the parameter `show`.
export const SHOW = true;
export const ONLY_PRELOAD = false;

/**
 * Opens the pop-ups of all features, the most important ones first. Without `show`, only preloads them. Returns
 * whether there are any.
 */
export function popInOrder(logic: PopPanelLogic, show: boolean): boolean {
  // Features pass their pop-ups to `pop` and do not open them themselves while this is true.
  logic.m_isPreviewPanel = true;
  const hasNewChapter = ManageBasis.classes.ServerMissionLogic.inst.popPanelPrelude(show);
  if (hasNewChapter) logic.m_nCount--;
  const isCityResetShown = popCityReset(logic, show);
  popSeasonCartoon(logic, show);
  popHomeNews(logic, show);
  popSeasonResults(logic, show);
  popActivities(logic, show);
  // The animation of a city reset opens the window of the server missions itself.
  if (!isCityResetShown) popServerMissions(logic, show);
  logic.m_isPreviewPanel = false;
  // Each pop-up has lowered the number of those that may still open.
  const hasPopUps = logic.m_nCount !== logic.m_nMaxShowValue;
  return hasPopUps;
}

/** Opens a pop-up that counts towards the limit of this login. Without `show`, only preloads it. */
function popCounted(logic: PopPanelLogic, show: boolean, id: PanelManageIdx, record?: ComPublicData): void {
  logic.m_nCount--;
  logic.pop(show, id, record);
}

/** Opens the window of the server missions, usually once a day. Without `show`, only preloads it. */
function popServerMissions(logic: PopPanelLogic, show: boolean): void {
  const isPopUp = !logic.isStop() && ManageBasis.classes.ServerMissionLogic.inst.popPanel(show);
  if (isPopUp) logic.m_nCount--;
}

/**
 * Shows an animation if legions have lost their cities since the player's last visit. At its end, the animation opens
 * the window of the server missions. Without `show`, only preloads both. Returns whether there is such an animation.
 */
function popCityReset(logic: PopPanelLogic, show: boolean): boolean {
  const serverMissions = ManageBasis.classes.ServerMissionLogic.inst;
  const hasAnimation = serverMissions.popPanelPreludeReset(show);
  if (!hasAnimation) return false;
  const animationAndMissions = 2;
  logic.m_nCount -= animationAndMissions;
  // The next pop-up opens when the player closes the window of the server missions.
  if (show) logic.m_aryPreviewPanelID.push(PanelManageIdx.SERVER_MISSION);
  else serverMissions.popPanel(ONLY_PRELOAD);
  return true;
}

/** Shows the introduction to a season (contest of four servers). Without `show`, only preloads it. */
function popSeasonCartoon(logic: PopPanelLogic, show: boolean): void {
  const { classes } = ManageBasis;
  if (!isSeason() || !classes.CrossCartoonData.inst.IsShowCrossCartoon(SEASON_CARTOON)) return;
  const record = Object.assign(new ComPublicData(), { tab: SEASON_CARTOON });
  popCounted(logic, show, PanelManageIdx.COMMON_CROSS_CARTOON, record);
}

/**
 * Shows what was built automatically while the player was offline, and suggests to join a legion. Without `show`,
 * only preloads these windows.
 */
function popHomeNews(logic: PopPanelLogic, show: boolean): void {
  const { classes, PanelManage } = ManageBasis;
  if (classes.BuildData.instance.isHaveAutoCreateResult())
    popCounted(logic, show, PanelManageIdx.BUILD_AUTO_CREATE_RESULT);
  if (classes.LegionData.isNeedPopJoinLegion()) {
    const record = PanelManage.getPanelUIParam(PanelManageIdx.LEGION_JOIN);
    if (record) Object.assign(record, { c_style: SUGGESTION_STYLE });
    // The suggestion is not counted, because it has a limit of its own.
    logic.pop(show, PanelManageIdx.LEGION_JOIN, record);
  }
}

/**
 * Shows the daily report of a season, unless the player has hidden it for today, and the result of a past season.
 * Without `show`, only preloads these windows.
 */
function popSeasonResults(logic: PopPanelLogic, show: boolean): void {
  const { classes } = ManageBasis;
  const isHiddenToday = GameLocalStorage.getItem('CrossReport') === classes.CrossReport.getCurTimeDay();
  const isReportDue = isSeason() && classes.FourWarWgbyLogic.hasReport() && !isHiddenToday;
  if (!logic.isStop() && isReportDue) popCounted(logic, show, PanelManageIdx.COMMON_CROSS_REPORT);
  if (!logic.isStop() && classes.CrossSettlementLogic.inst.isShowSettlement())
    popCounted(logic, show, PanelManageIdx.COMMON_CROSS_SETTLEMENT);
}

/** Opens the activities that were chosen as pop-ups. Without `show`, only preloads them. */
function popActivities(logic: PopPanelLogic, show: boolean): void {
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
  const isNoticeShown = !logic.isStop() && ActivityLogic.ShowActivityOpeningPanel(isAfterLogin);
  if (isNoticeShown) {
    logic.m_nCount--;
    return;
  }
  /** Returns false if no activity is left. */
  const openNextActivity = () => ActivityLogic.isPopPanel();
  while (!logic.isStop() && openNextActivity()) logic.m_nCount--;
}

/** Whether a season (contest of four servers) is running. */
const isSeason = (): boolean => !!ManageBasis.CrossServerLogic?.isCrossService();
