import type { ComPublicData } from '../core/ComPublicData';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxPriorityType } from '../core/MessageBoxPriorityType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { timer } from '../engine/Timers';
import { Proto } from '../proto/Proto';
import { GameUI } from '../ui/framework/GameUI';
import { QF_Window } from '../ui/framework/QF_Window';
import { SkeletonTemplet } from '../ui/framework/SkeletonTemplet';
import { MessageBox } from '../ui/widgets/MessageBox';
import { GameSocket } from './GameSocket';
import { LoginLogic } from './LoginLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';

const MS_BETWEEN_ATTEMPTS = 5000;
/** Connection attempts in a native app before the player must return to the login screen. Web pages have no limit. */
const MOST_ATTEMPTS = 6;
const LOGIN = Proto.API.ProtoPlayer_PlayerLoginReq;

/** Covers the game while the connection is lost, and logs in again. Scene and panels stay open. */
export class ComSocketReconnect extends QF_Window<'SceneSwitch/Com_Onloading'> {
  SocketOpenNum = 0;

  constructor() {
    super('SceneSwitch/Com_Onloading');
    this.setMaskClick(false);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    if (
      record?.isBack() ||
      GameSocket.inst.isConnected() ||
      MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR)
    )
      return false;
    if (SysGameConfig.GUIDE_ONGOING) {
      GameEventManager.event(GameEventType.GUIDE_OVER);
      this.ShowBackLoginMessage();
      return false;
    }
    if (ManageBasis.SceneManage.IsChangeScene) {
      loader.clearUnLoaded();
      SkeletonTemplet.inst.clearData();
      this.ShowBackLoginMessage();
      return false;
    }
    this.view.findTransition('ani_roll')?.play(undefined, -1);
    GameUI.inst.remvoveLoadingCircle();
    this.SocketOpenNum = 0;
    timer.loop(MS_BETWEEN_ATTEMPTS, this, this.Connect);
    GameEventManager.on(GameEventType.SOCKET_OPEN, this, this.Connect);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.refused);
    this.Connect();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.view.findTransition('ani_roll')?.stop();
  }

  Connect(): void {
    const session = GameSocket.inst;
    if (session.isConnected()) {
      // A login request still waits for its reply. A second login would end the session of the first one.
      if (session.sendCheckObj.has(LOGIN)) return;
      session.setToken('');
      GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, this, this.ReconnectSuccess);
      LoginLogic.sendLoginMsg(false, ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN);
    } else if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC && this.SocketOpenNum >= MOST_ATTEMPTS) {
      this.ShowBackLoginMessage();
    } else {
      this.SocketOpenNum++;
      console.debug(`connecting again, attempt ${this.SocketOpenNum}`);
      session.connect();
    }
  }

  ReconnectSuccess(): void {
    const { PanelManage, SceneManage } = ManageBasis;
    this.closeInterface();
    for (const panel of PanelManage.getShowPanelArr()) panel.socketReconnect();
    ManageBasis.ResouMapLogic.socketReconnect();
    if (SceneManage.CurrSceneID !== SceneType.BATTLE) SceneManage.getCurrSceneInst()?.socketReconnect();
    else if (ManageBasis.classes.CampaginLogic.leaveAfterReconnect()) SceneManage.ComeBackScene();
  }

  ShowBackLoginMessage(): void {
    if (MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR)) return;
    this.closeInterface();
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(Text.CONNECTION_LOST),
      okHandler: Callback.of(this, this.backToLogin),
      cantClose: true,
      priority: MessageBoxPriorityType.Priority,
      popupID: MessageBoxID.COM_GAMESOCKET_ERROR,
    });
  }

  backToLogin(): void {
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }

  /**
   * Called when a request has failed. If that request was the login, shows the message that leads back to the login
   * screen, because another attempt would be refused too.
   */
  private refused(code: number): void {
    if (code === LOGIN) this.ShowBackLoginMessage();
  }
}
