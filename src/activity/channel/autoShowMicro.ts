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
 * Opens an invitation to the desktop program, where a player in a browser can claim a gift: once per login, after the
 * number of seconds that the host page sets. Returns true while the invitation must wait.
 */
export function getIsAutoShowMicro(): boolean {
  const hasOpened = ActivitySDKAutoShowMicro > 0;
  if (hasOpened) return false;
  const secondsAfterLogin = askHostPage<number>('autoShowMicroGetAwardView');
  const { ISSHOWWEIDUANACT: isGiftOffered, ISCANGETWEIDUAN: isInDesktopProgram } = SysGameConfig;
  const isInvited = secondsAfterLogin && isGiftOffered && !isInDesktopProgram;
  if (!isInvited) return false;
  const mustWait = CharData.LoginDuration <= secondsAfterLogin || isPlayerBusy();
  if (!mustWait) openGift();
  return mustWait;
}

/** Whether the player is in the tutorial or in a scene where the gift must not open, such as a battle. */
const isPlayerBusy = (): boolean => SysGameConfig.GUIDE_ONGOING || !isInCityOrWorld();

/** Opens the gift, if its activity is running. */
function openGift(): void {
  const hasGift = !!getDataByPanelID(ACTIVITY_WEIDUAN);
  if (!hasGift) return;
  openPanel(ACTIVITY_WEIDUAN);
  ActivitySDKAutoShowMicro++;
}
