import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { CharData } from '../../player/CharData';
import { getDataByPanelID } from '../heldActivities';

const { ACTIVITY_WEIDUAN } = PanelManageIdx;
/** How often it has opened by itself. */
let ActivitySDKAutoShowMicro = 0;

export const forgetMicro = (): void => void (ActivitySDKAutoShowMicro = 0);

/** Shows the gift of the desktop program once in a login, after as many seconds as the page says; true while it waits. */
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
