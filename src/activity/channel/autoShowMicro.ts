import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { CharData } from '../../player/CharData';
import { getDataByPanelID } from '../heldActivities';

const { ACTIVITY_WEIDUAN } = PanelManageIdx;
/** How many times the gift for the desktop program has opened automatically in this login. */
let ActivitySDKAutoShowMicro = 0;

export const forgetMicro = (): void => void (ActivitySDKAutoShowMicro = 0);

/**
 * Opens the gift for the desktop program once per login, after the number of seconds that the host page sets. Returns
 * true while the window still has to open.
 */
export function getIsAutoShowMicro(): boolean {
  const after = ActivitySDKAutoShowMicro ? 0 : askHostPage<number>('autoShowMicroGetAwardView');
  if (!after || !SysGameConfig.ISSHOWWEIDUANACT || SysGameConfig.ISCANGETWEIDUAN) return false;
  const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
  const isAtRest =
    !SysGameConfig.GUIDE_ONGOING &&
    !IsChangeScene &&
    (CurrSceneID === SceneType.HOME || CurrSceneID === SceneType.WMAP);
  if (CharData.LoginDuration <= after || !isAtRest) return true;
  if (getDataByPanelID(ACTIVITY_WEIDUAN)) {
    openPanel(ACTIVITY_WEIDUAN);
    ActivitySDKAutoShowMicro++;
  }
  return false;
}
