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

/**
 * Covers the game while the connection is lost, and logs in again. Scene and panels stay open.
 *
 * `Connect` is repeated until the connection is open, and then logs in. `ReconnectSuccess` is called after the login.
 * If the game cannot continue, `ShowBackLoginMessage` leads the player back to the login screen.
 */
export class ComSocketReconnect extends QF_Window<'SceneSwitch/Com_Onloading'> {
  /** Number of connection attempts since the connection was lost. */
  SocketOpenNum = 0;

  constructor() {
    super('SceneSwitch/Com_Onloading');
    this.setMaskClick(false);
  }

  /**
   * Starts to connect again, every five seconds. During the tutorial or a change of the scene the game cannot continue
   * after a reconnection: the player must log in again then.
   */
  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    // The panel manager opens panels again when the one above them is closed. The connection may be restored by then.
    const isReopened = record?.isBack();
    // After too many attempts, a message offers the return to the login.
    const hasGivenUp = MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR);
    if (isReopened || GameSocket.inst.isConnected() || hasGivenUp) return false;
    const mustLogInAgain = this.endInterrupted();
    if (mustLogInAgain) {
      this.ShowBackLoginMessage();
      return false;
    }
    this.view.getTransition('ani_roll').repeat();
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
    this.view.getTransition('ani_roll').stop();
  }

  /**
   * Ends the tutorial or the change of the scene, if the lost connection has interrupted one. Returns whether it has.
   */
  private endInterrupted(): boolean {
    if (SysGameConfig.GUIDE_ONGOING) {
      GameEventManager.event(GameEventType.GUIDE_OVER);
      return true;
    }
    if (!ManageBasis.SceneManage.IsChangeScene) return false;
    // The files of the new scene may never arrive.
    loader.clearUnLoaded();
    SkeletonTemplet.inst.clearData();
    return true;
  }

  /** Called every five seconds, and when the connection is open: opens the connection, then logs in again. */
  Connect(): void {
    const socket = GameSocket.inst;
    if (socket.isConnected()) {
      this.logInAgain();
      return;
    }
    // Only apps give up.
    const isInApp = SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC;
    const mustGiveUp = isInApp && this.SocketOpenNum >= MOST_ATTEMPTS;
    if (mustGiveUp) {
      this.ShowBackLoginMessage();
      return;
    }
    this.SocketOpenNum++;
    console.debug(`connecting again, attempt ${this.SocketOpenNum}`);
    socket.connect();
  }

  /** Called when the connection is open again. The server does not know yet who uses this connection. */
  private logInAgain(): void {
    const socket = GameSocket.inst;
    // A login request still waits for its reply. A second login would end the session of the first one.
    if (socket.sendCheckObj.has(LOGIN)) return;
    // The login reply brings a new token. Until then the player counts as logged out.
    socket.setToken('');
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, this, this.ReconnectSuccess);
    const isConnectionOpen = true;
    const isInGame = ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN;
    LoginLogic.sendLoginMsg(isConnectionOpen, isInGame);
  }

  /** Called after the new login: lets open panels, the field map and the scene load what has changed meanwhile. */
  ReconnectSuccess(): void {
    const { PanelManage, SceneManage } = ManageBasis;
    this.closeInterface();
    for (const panel of PanelManage.getShowPanelArr()) panel.socketReconnect();
    ManageBasis.ResouMapLogic.socketReconnect();
    if (SceneManage.CurrSceneID !== SceneType.BATTLE) SceneManage.getCurrSceneInst()?.socketReconnect();
    else if (ManageBasis.classes.CampaginLogic.leaveAfterReconnect()) SceneManage.ComeBackScene();
  }

  /** Gives up: shows a message that leads back to the login screen. */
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
