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

function isInCityOrWorld(): boolean {
  const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
  return !IsChangeScene && (CurrSceneID === SceneType.HOME || CurrSceneID === SceneType.WMAP);
}

/**
 * Opens the gift for the desktop program once per login, after the number of seconds that the host page sets. Returns
 * true while the window still has to open.
 */
export function getIsAutoShowMicro(): boolean {
  const hasOpened = ActivitySDKAutoShowMicro > 0;
  if (hasOpened) return false;
  const secondsAfterLogin = askHostPage<number>('autoShowMicroGetAwardView');
  const isInProgram = SysGameConfig.ISCANGETWEIDUAN;
  const isOffered = secondsAfterLogin && SysGameConfig.ISSHOWWEIDUANACT && !isInProgram;
  if (!isOffered) return false;
  const isTooEarly = CharData.LoginDuration <= secondsAfterLogin;
  const isInTutorial = SysGameConfig.GUIDE_ONGOING;
  if (isTooEarly || isInTutorial || !isInCityOrWorld()) return true;
  const hasGift = !!getDataByPanelID(ACTIVITY_WEIDUAN);
  if (!hasGift) return false;
  openPanel(ACTIVITY_WEIDUAN);
  ActivitySDKAutoShowMicro++;
  return false;
}
