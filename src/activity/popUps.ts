import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ComPublicData } from '../core/ComPublicData';
import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import type { Callback } from '../engine/Callback';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { ActivityParam } from './ActivityParam';
import { ActivityShowType } from './ActivityShowType';
import { getData, getDataByPanelID } from './heldActivities';
import { choosePopUps } from './popUpChoice';
import { getPanelIDByActID } from './runningActivities';

// Opens activities automatically.
//
// After a login, `getPopActID` chooses two of them, `getPreloadingResources` loads their UI files, and `isPopPanel`
// opens them one after another. At other moments, `isPopPanelByPanelID` opens the activity of a certain panel, once in
// each login.

/** Values of the column `single` of activities that are pages in a dialog. All others have a window of their own. */
const IN_DIALOGS: number[] = [
  ActivityShowType.ACTIVITY,
  ActivityShowType.WELFARE,
  ActivityShowType.ACTIVITY7,
  ActivityShowType.ACTIVITY8,
  ActivityShowType.ACTIVITY9,
];

/** Ids of the activities that still have to open automatically after this login. */
export const m_aryPopActID: number[] = [];

/** Chooses the activities that open automatically after a login, unless they are chosen already. */
export function getPopActID(): void {
  if (!m_aryPopActID.length) m_aryPopActID.push(...choosePopUps());
}

/** Loads the UI files of the chosen activities, so that they open faster later. */
export function getPreloadingResources(): void {
  for (const id of m_aryPopActID) {
    const activity = getData(id);
    const place = activity && placeOf(activity);
    if (place) popUp(place.id, place.record, { show: false });
  }
}

/**
 * After a login, opens the next of the chosen activities and removes it from the list. Activities that have ended are
 * skipped. Returns whether one was opened.
 */
export function isPopPanel(): boolean {
  const isAfterLogin = ManageBasis.SceneManage.PreviousSceneID === SceneType.LOGIN;
  if (SysGameConfig.GUIDE_ONGOING || !isAfterLogin) return false;
  for (let id = m_aryPopActID.shift(); id !== undefined; id = m_aryPopActID.shift()) {
    const activity = getData(id);
    if (!activity) continue;
    // The page with missed resources opens only once in a login.
    if (activity.panel === ACTIVITY_TAB.ACTIVITY_GETBACK) ActivityGetBackLogic.isFirstShow = false;
    const { id: panel, record } = placeOf(activity);
    popUp(panel, record);
    return true;
  }
  return false;
}

/**
 * Opens the activity of a panel, if that has not happened in this login and a reward is still unclaimed. With `show`
 * false, only loads its UI files, so that it opens faster later. Returns whether it did so.
 */
export function isPopPanelByPanelID(panelId: number, show = true): boolean {
  const activity = getDataByPanelID(panelId);
  if (!activity || !mayPopUp(activity)) return false;
  if (show) activity.isPopPanel = true;
  const { id, record } = placeOf(activity);
  popUp(id, record, { show });
  return true;
}

function mayPopUp({ isPopPanel: wasOpened, mapItem }: ActivityInfo): boolean {
  // All activities that open in this way are unlocked together with the rewards for a first payment.
  const isUnlocked = isOpen(FunctionManageIdx.ACTIVITY_PAY_FIRST);
  const hasUnclaimed = [...mapItem.values()].some(({ status }) => status !== CLAIMED);
  return isUnlocked && !SysGameConfig.GUIDE_ONGOING && !wasOpened && hasUnclaimed;
}

/** The panel that opens an activity, and its parameters. Pages open inside their dialog. */
function placeOf(activity: ActivityInfo): { id: PanelManageIdx; record: ComPublicData } {
  const { activityId, panel, temActivityDefine: define } = activity;
  return IN_DIALOGS.includes(define.single)
    ? { id: getPanelIDByActID(activityId), record: Object.assign(new ActivityParam(), { defaultActID: activityId }) }
    : { id: panel, record: Object.assign(new ComPublicData(), { tab: activityId }) };
}

/**
 * Opens a window. After a login, windows wait in a queue and open one after another. With `show` false, only the
 * window's UI files are loaded, so that it opens faster later.
 */
export function popUp(
  id: PanelManageIdx,
  record: ComPublicData,
  { show = true, shown = null }: { show?: boolean; shown?: Callback | null } = {},
): void {
  const { PopPanelLogic, PanelManage } = ManageBasis;
  if (!show || PopPanelLogic.m_isPreviewPanel) PopPanelLogic.pop(show, id, record, shown);
  else PanelManage.showPanel(id, record, shown);
}
