import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { handlers } from '../core/features';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxPriorityType } from '../core/MessageBoxPriorityType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { prompt } from '../core/prompt';
import { type Body, type Code, Requests, Wait } from '../core/Requests';
import { safeText } from '../core/safeText';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { report } from '../engine/report';
import { Socket } from '../engine/Socket';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { fieldsOf } from '../proto/codec';
import type { Messages } from '../generated/proto/messages';
import { decode, encodeRequest, Proto, type RequestName, replyType, requestName, toLog } from '../proto/Proto';
import { GameUI } from '../ui/framework/GameUI';
import { CommonWait } from '../ui/widgets/CommonWait';
import { MessageBox } from '../ui/widgets/MessageBox';
import { LoginLogic } from './LoginLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';
import {
  CLIENT_MUST_RESTART,
  REFUSED,
  SEAT_CHANGED,
  SERVER_FAILED,
  SESSION_OVER,
  SUCCESS,
} from '../proto/errorNumbers';

type Response = NonNullable<Messages['Proto.Message']['response']>;

const { API } = Proto;
const LOGIN = API.ProtoPlayer_PlayerLoginReq;
const HEARTBEAT = API.ProtoPlayer_PlayerHeartbeatReq;
const KICK = API.ProtoPlayer_PlayerKickReq;
const OFFICER_SEAT = API.ProtoCityPos_CityPosCommonReq;
/**
 * Servers also push these messages. Some servers do not reply to requests for them, so a missing reply does not mean
 * that the connection is lost.
 */
const MAY_STAY_SILENT = new Set<number>([
  API.ProtoPlayer_PlayerSyncLocalAttrReq,
  API.ProtoFaction_FactionGetAllCityInfoReq,
  API.ProtoFaction_FactionGetInfoReq,
]);

/** Code of the request for which the refusal `REFUSED` is not shown to the player. */
const CODE_WITH_SILENT_REFUSAL = 101;
/** Code of a message for which a missing handler is not reported. */
const CODE_WITHOUT_HANDLER = 728;

const FATAL_ERROR_TEXT = 1106061;

const MS_UNTIL_CIRCLE = 800;
const LONGEST_CIRCLE_MS = 5000;

/**
 * The connection to the game server. All requests and messages pass through this class.
 *
 * `sendMsg` sends a request. `receiveHandler` gets every message, and `Requests` finds the request that it answers.
 * `handleMessage` then passes the message to its feature, or shows the player why the request was refused. If the
 * connection is lost, `sendTimeOut` opens the window that connects again.
 */
export class GameSocket {
  /** Milliseconds between two checks of the connection. */
  static readonly HEARTBEAT_SEND_MAX_TIME = 10_000;
  /** Milliseconds without a message after which the connection counts as lost. */
  static readonly HEARTBEAT_RECV_MAX_TIME = 30_000;
  /**
   * Seconds without a message after which `isAlive` returns false. Browsers run the timers of a hidden page only once a
   * minute, so a shorter silence is normal.
   */
  private static readonly LONGEST_SILENCE = 150;
  /** Seconds after which a missing reply shows the loading circle. */
  static readonly SEND_OVERTIME = 3;
  /** Seconds after which a missing reply means that the connection is lost. */
  static readonly SEND_OFFLINE_TIME = 15;

  /** Handlers of replies and pushes, by request name. */
  static readonly PacketHandler = handlers;

  private static _inst: GameSocket | null = null;

  static get inst(): GameSocket {
    return (GameSocket._inst ??= new GameSocket());
  }

  m_hSocket: Socket | null = null;
  m_strHost = 'localhost';
  m_nPort = 8888;
  m_nMsgSequence = 1;
  /**
   * Sequence number of the first request on the current connection. The server may repeat replies to earlier requests
   * after a reconnection. Replies that the client has already handled are then ignored.
   */
  private firstOfConnection = 1;
  /** Whether all replies missed on the last connection have arrived. */
  isCaughtUp = true;
  m_strSocketToken = '';
  /**
   * Whether the server has accepted a login. `m_strSocketToken` cannot show this, because some servers send no token.
   */
  private isLoggedIn = false;
  /**
   * Session id from the last login reply. A reconnection sends this id, so that the server does not end a newer session
   * of the account.
   */
  private session = '';
  /**
   * Sequence number of the last request that was sent before the login reply arrived. If the server refuses such an
   * early request, the session has not ended.
   */
  private lastBeforeLogin = 0;
  /** Requests that wait for a reply: code and time of sending, in seconds of the device's clock. */
  readonly sendCheckObj = new Map<number, number>();
  m_lastSendHeartbeatTime = 0;
  m_lastReavHeartbeatTime = TimeUtil.curTimeStamp;
  /** False while a socket is being closed, so that its events open no message box. */
  private isShowMessage = true;

  constructor() {
    timer.loop(GameSocket.HEARTBEAT_SEND_MAX_TIME, this, this.updateHeartbeat);
  }

  get host(): string {
    return this.m_strHost;
  }

  set host(value: string) {
    this.m_strHost = value;
  }

  get port(): number {
    return this.m_nPort;
  }

  set port(value: number) {
    this.m_nPort = value;
  }

  /** Opens a new connection to the selected server. Replaces the current one. */
  connect(): void {
    const runsWithoutServer = GameConfig.debugMsg === 1;
    if (runsWithoutServer) return;
    const address = this.address();
    console.debug(`connecting to ${address}`);
    this.disConnect();
    const socket = new Socket();
    this.m_hSocket = socket;
    // `receiveHandler` ignores replies to earlier requests, except for those that were missed.
    this.firstOfConnection = this.m_nMsgSequence;
    socket.on('open', this, this.openHandler);
    socket.on('message', this, this.receiveHandler);
    socket.on('close', this, this.closeHandler);
    socket.on('error', this, this.errorHandler);
    // The silence of the previous connection must not count for this one.
    this.m_lastSendHeartbeatTime = this.m_lastReavHeartbeatTime = TimeUtil.curTimeStamp;
    socket.connect(address);
  }

  /** Closes the connection without a `SOCKET_CLOSE` event. Requests that still wait for a reply fail. */
  disConnect(): void {
    this.isCaughtUp = false;
    const socket = this.m_hSocket;
    if (!socket) return;
    // The lost requests below may report errors, which must not open a message box.
    this.isShowMessage = false;
    this.m_hSocket = null;
    socket.offAllCaller(this);
    socket.clean();
    // No reply will come any more: ends the requests and the signs that wait for them.
    Requests._lost();
    CommonWait.stopAll();
    this.isShowMessage = true;
  }

  isConnected(): boolean {
    return !!this.m_hSocket?.connected;
  }

  /** Whether the player is logged in and requests can be sent. */
  canSend(): boolean {
    return this.isConnected() && this.isLoggedIn;
  }

  /**
   * Whether the player is logged in and a message has arrived in the last `LONGEST_SILENCE` seconds. After the device
   * has slept, a lost connection may still look open.
   */
  isAlive(): boolean {
    return this.canSend() && TimeUtil.curTimeStamp - this.m_lastReavHeartbeatTime < GameSocket.LONGEST_SILENCE;
  }

  setToken(token: string, isLoggedIn = !!token): void {
    this.m_strSocketToken = token;
    this.isLoggedIn = isLoggedIn;
  }

  /**
   * Sends a request. Returns false if there is no connection; `sendTimeOut` then handles the loss. `guide` is the
   * tutorial step that sends the request.
   */
  sendMsg<C extends Code>(
    code: C,
    body: Body<C> | null = null,
    wait: Wait = Wait.NOTHING,
    guide: number | null = null,
  ): boolean {
    const name = requestName(code);
    if (!name) {
      report(`no request has the code ${code}`);
      return false;
    }
    const isOfFeature = code !== HEARTBEAT && code !== LOGIN;
    // The server accepts no request of a feature before the login.
    if (isOfFeature && !this.isLoggedIn)
      report(`${name} is sent before the login reply and will be refused: add it to loginWaves.ts`);
    if (GameConfig.isShowLog) this.logSent(code, name, body, wait, guide);
    const sequence = this.m_nMsgSequence;
    const isSent = this.m_hSocket?.send(this.encode(name, body, sequence, guide));
    if (!isSent) {
      this.sendTimeOut();
      return false;
    }
    this.m_nMsgSequence++;
    // If the server refuses a request from before the login, `handleMessage` does not end the session.
    if (!this.isLoggedIn) this.lastBeforeLogin = sequence;
    if (isOfFeature) Requests._sent(code, sequence);

    // `checkSendOvertime` notices a missing reply.
    const needsReply = code !== HEARTBEAT && !MAY_STAY_SILENT.has(code) && !this.isLoginScene;
    if (needsReply) this.sendCheckObj.set(code, TimeUtil.curTimeStamp);
    if (wait === Wait.CIRCLE) GameUI.inst.showLoadingCircle();
    else if (wait === Wait.BLOCKED_INPUT) CommonWait.starWait(waitKey(code), MS_UNTIL_CIRCLE, LONGEST_CIRCLE_MS);
    return true;
  }

  /** Encodes a request. A login has no token yet. After a lost connection it names the session that it continues. */
  private encode(name: RequestName, body: unknown, sequence: number, guide: number | null): Uint8Array {
    const isLogin = name === requestName(LOGIN);
    return encodeRequest(name, (body ?? undefined) as never, {
      sequence,
      token: isLogin ? '' : this.m_strSocketToken,
      guide: guide ?? undefined,
      session: isLogin && LoginLogic.IsReconnect ? this.session : undefined,
    });
  }

  sendHeartbeat(): void {
    this.m_lastSendHeartbeatTime = TimeUtil.curTimeStamp;
    this.sendMsg(HEARTBEAT);
  }

  /** Handles a lost connection: on the login screen with a message, in the game by connecting again. */
  sendTimeOut(): void {
    this.sendCheckObj.clear();
    this.disConnect();
    if (this.isLoginScene) {
      this.ShowBackLoginMessage(Text.CONNECTION_LOST);
    } else if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT)) {
      ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_SOCKET_RECONNECT);
    }
  }

  /**
   * Ends the session and shows a message box that restarts the client. Does nothing while the reconnection window is
   * open, because that window shows its own message if it fails.
   */
  ShowBackLoginMessage(languageId: TextId): void {
    const isAlreadyShown = MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR);
    if (!this.isShowMessage || isAlreadyShown) return;
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT)) return;
    // Closes the keyboard of phones, which would cover the message.
    stage.keyboardFocus?.blur();
    this.sendCheckObj.clear();
    this.setToken('');
    this.disConnect();
    this.showRestartBox(languageId, this.backToLogin);
  }

  /**
   * Called every second. Late replies show the loading circle; after `SEND_OFFLINE_TIME` the connection counts as lost.
   */
  checkSendOvertime(): void {
    let isReplyLate = false;
    for (const [code, sentAt] of this.sendCheckObj) {
      const waitedSeconds = TimeUtil.curTimeStamp - sentAt;
      if (waitedSeconds <= GameSocket.SEND_OVERTIME) continue;
      if (waitedSeconds >= GameSocket.SEND_OFFLINE_TIME) {
        GameUI.inst.remvoveLoadingCircle();
        timer.clear(this, this.checkSendOvertime);
        this.sendTimeOut();
        console.debug(`客户端说：您下线吧 code:${code}`);
        return;
      }
      isReplyLate = true;
      console.debug(`the reply to ${requestName(code)} is late`);
    }
    if (isReplyLate) GameUI.inst.showLoadingCircle();
    else GameUI.inst.remvoveLoadingCircle();
  }

  /**
   * Called every ten seconds: sends a heartbeat, to which the server replies. If the server has been silent for too
   * long although heartbeats were sent, the connection counts as lost.
   */
  updateHeartbeat(): boolean {
    if (!this.isConnected()) return false;
    const longestSilence = GameSocket.HEARTBEAT_RECV_MAX_TIME / 1000;
    const now = TimeUtil.curTimeStamp;
    const silence = now - this.m_lastReavHeartbeatTime;
    if (GameConfig.isShowLog)
      console.debug(`last message ${this.m_lastReavHeartbeatTime}, now ${now}, silent for ${silence} s`);
    // After the device has slept, no heartbeat was sent for a while. The server's silence proves nothing then.
    const hasSentRecently = now - this.m_lastSendHeartbeatTime < longestSilence;
    if (hasSentRecently && silence >= longestSilence) {
      console.debug('心跳超时');
      this.sendTimeOut();
    } else {
      this.sendHeartbeat();
    }
    return true;
  }

  openHandler(): void {
    console.debug('connected');
    timer.loop(1000, this, this.checkSendOvertime);
    GameEventManager.event(GameEventType.SOCKET_OPEN);
  }

  /**
   * Handles each message of the server: a reply to a request, or a push, which the server sends on its own. `Requests`
   * finds the answered request and then calls `handleMessage`.
   */
  receiveHandler(data: Uint8Array): void {
    this.m_lastReavHeartbeatTime = TimeUtil.curTimeStamp;
    const message = readMessage(data);
    if (!message) return;
    const { code, serverTime, answered, session } = headerOf(message);
    if (serverTime > 0) LoginLogic.recvSetTimestamp(serverTime);
    // `checkSendOvertime` no longer waits for this reply.
    this.sendCheckObj.delete(code);
    const name = requestName(code);
    if (!name) {
      report(`receive code error code:${code}`);
      return;
    }

    // After a reconnection, the server first repeats its last replies, because the client may have missed some of them.
    const isOfEarlierConnection = answered > 0 && answered < this.firstOfConnection;
    if (isOfEarlierConnection && !Requests._isMissed(answered)) return;
    // So the first reply to a request of the new connection shows that all missed replies have arrived. The login reply
    // comes before them.
    const isOfThisConnection = answered >= this.firstOfConnection || !Requests.repliesHaveNumbers;
    if (!this.isCaughtUp && this.isLoggedIn && code !== LOGIN && isOfThisConnection) {
      this.isCaughtUp = true;
      Requests._caughtUp();
    }

    const { response } = message;
    const errno = response?.errno ?? 0;
    const isSuccess = errno === SUCCESS;
    if (code === LOGIN && isSuccess) this.session = session;
    console.debug(isSuccess ? `code:${code}_success` : `code:${code}_errno:${errno}`);
    Requests._received(code, answered, errno, () => this.handleMessage(code, name, errno, answered, response));
  }

  /**
   * Passes a successful message to its feature. A refusal is shown to the player. `answered` is the number of the
   * request that the message answers, or 0.
   */
  private handleMessage(
    code: number,
    name: RequestName,
    errno: number,
    answered: number,
    response: Response | undefined,
  ): void {
    if (errno === CLIENT_MUST_RESTART) {
      this.showRestartBox(FATAL_ERROR_TEXT, this.clickClose);
      return;
    }
    CommonWait.stopWait(waitKey(code));
    // A request that reaches the server before the login is refused with `SESSION_OVER`, although no session has ended.
    // Some servers do not name the request that they answer.
    const wasSentBeforeLogin = answered > 0 ? answered <= this.lastBeforeLogin : !this.isLoggedIn;
    if (errno === SESSION_OVER && code !== LOGIN && wasSentBeforeLogin) return;
    if (errno === SUCCESS) this.dispatch(code, name, response!);
    else this.refused(code, errno, response);
  }

  closeHandler(code = 0): void {
    report(`GameSocket.closeHandler ${code}`);
    GameEventManager.event(GameEventType.SOCKET_CLOSE);
    this.sendTimeOut();
  }

  errorHandler(): void {
    console.debug('GameSocket.errorHandler');
    GameEventManager.event(GameEventType.SOCKET_ERROR);
    this.sendTimeOut();
  }

  clickClose(): void {
    ManageBasis.SdkProcess.RestartUpdate();
  }

  backToLogin(): void {
    ManageBasis.SdkProcess.RestartUpdate();
  }

  onDestroy(): void {
    timer.clearAll(this);
  }

  private get isLoginScene(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN;
  }

  /** Address of the selected server. Pages with HTTPS may only open encrypted connections ("wss"). */
  private address(): string {
    const needsEncryption =
      SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC
        ? globalThis.location?.protocol === 'https:'
        : String(hostPage.testchannel) === PlatformType.Dunsel_Android_KRPD;
    const isEncrypted = needsEncryption || hostPage.socketprotocol === 'wss:';
    return `${isEncrypted ? 'wss' : 'ws'}://${this.m_strHost}:${this.m_nPort}`;
  }

  /** Decodes a successful message and passes it to the handler of its feature, or else to the windows that listen. */
  private dispatch(code: number, name: RequestName, response: Response): void {
    try {
      // If the reply has no fields, the server may omit `body`: decode zero bytes then.
      const reply = decode(replyType(name), response.body?.value ?? new Uint8Array(), safeText);
      if (GameConfig.isShowLog)
        console.debug(`code:${code} ${TimeUtil.getDateTimeStr(TimeUtil.curTimeStamp, TimeUtil.hms)} ${toLog(reply)}`);
      if (code === HEARTBEAT) {
        LoginLogic.recvHeartbeat(reply as never);
      } else if (code === KICK) {
        this.kicked((reply as Messages['ProtoPlayer.PlayerKickResp']).errorId);
      } else {
        const handler = GameSocket.PacketHandler.get(name);
        if (handler) {
          handler(reply as never);
          return;
        }
        // Open windows may listen for the message. A reply without fields needs no handler.
        const isHandled = GameEventManager.eventMsg(code, reply as never);
        const needsHandler = code !== CODE_WITHOUT_HANDLER && fieldsOf(replyType(name)).length > 0;
        if (!isHandled && needsHandler)
          console.error(`未处理的消息 GameSocket.recv: code:${code}, no register.ts names a handler for ${name}`);
      }
    } catch (error) {
      // An error in one handler must not stop later messages.
      report(`${name} could not be handled`, error);
      ManageBasis.SdkProcess.alertGlobalError(error instanceof Error ? error.message : String(error), name);
    }
  }

  /**
   * Called when the server has ended the session. `reason` is the id of a text for the player, or 0: then the login
   * scene opens without a message.
   */
  private kicked(reason: number): void {
    console.debug(`the server ended the session, reason ${reason}`);
    if (reason > 0) {
      // The server would refuse a reconnection too, so close the reconnection window.
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_SOCKET_RECONNECT);
      this.ShowBackLoginMessage(reason as TextId);
    } else {
      this.endSession();
    }
    this.disConnect();
  }

  /** Returns to the login scene, which must not log in again by itself. */
  private endSession(): void {
    LoginLogic.wasLoggedOutElsewhere = true;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }

  /** Called when the server has refused a request. A message without an error number is no refusal, and is ignored. */
  private refused(code: number, errno: number, response: Response | undefined): void {
    if (!errno) return;
    const hasNewHolder = errno === SEAT_CHANGED && code === OFFICER_SEAT;
    // Another player has just won the office. This is no error: the window loads its new holder.
    if (hasNewHolder) {
      GameEventManager.event(GameEventType.OFFICER_BATTLE_NEED_UPDATE);
      return;
    }
    if (errno === SESSION_OVER) {
      prompt(SESSION_OVER);
      this.endSession();
      return;
    }
    report(`code:${code}    错误码${errno}`);
    const isSilent = code === CODE_WITH_SILENT_REFUSAL && errno === REFUSED;
    if (isSilent) return;
    if (errno === SERVER_FAILED && response?.exception)
      report(`code:${code}    errno:${errno}\texception:${response.exception}`);

    // If there are several servers, the account may exist on another one: say only that this server does not know it.
    const hasSeveralServers = Number(LoginLogic.serverList?.length) > 1;
    // Nearly always, the error number is the id of the text that explains it.
    const reason = errno === Text.NO_SUCH_ACCOUNT && hasSeveralServers ? Text.NOT_ON_THIS_SERVER : errno;
    prompt(TemplateReader.getLanguageById(reason as TextId) || String(errno));
    // The windows for offices and for the login react to a refusal themselves.
    if (code === OFFICER_SEAT) GameEventManager.event(GameEventType.OFFICER_CITYPOS_ERROR);
    if (code === LOGIN) GameEventManager.event(GameEventType.LOGIN_REFUSED, reason);
  }

  /** Shows a message box that the player can only confirm; `ok` then restarts the client. */
  private showRestartBox(languageId: TextId, ok: () => void): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      // The server may send text ids that this client's tables lack: show the text for a lost connection then.
      content: TemplateReader.getLanguageById(languageId) || TemplateReader.getLanguageById(Text.CONNECTION_LOST),
      okHandler: Callback.of(this, ok),
      cantClose: true,
      priority: MessageBoxPriorityType.Priority,
      popupID: MessageBoxID.COM_GAMESOCKET_ERROR,
    });
  }

  private logSent(code: number, name: string, body: unknown, wait: number, guide: number | null): void {
    const marks = [guide ? `guide:${guide}` : '', wait ? `wait:${wait}` : ''].filter(Boolean).join(' ');
    console.debug(
      `send code:${code} ${name} ${marks} ${TimeUtil.getDateTimeStr(TimeUtil.curTimeStamp, TimeUtil.hms)}\n${toLog(body)}`,
    );
  }
}

/** Reads the header of a message. `answered` is the number of the request to which the message replies, or 0. */
function headerOf({ header }: Messages['Proto.Message']) {
  return {
    code: header?.code ?? 0,
    serverTime: num(header?.timestamp ?? 0),
    answered: header?.answered ?? 0,
    session: header?.session ?? '',
  };
}

/** Decodes a message of the server. Returns null and reports the error if it is damaged. */
function readMessage(data: Uint8Array): Messages['Proto.Message'] | null {
  try {
    return decode('Proto.Message', data);
  } catch (error) {
    report(`a frame of the server cannot be read: ${error instanceof Error ? error.message : error}`);
    return null;
  }
}

/** Key under which `CommonWait` keeps the loading circle of a request. */
function waitKey(code: number): string {
  return `SocketMsg:${code}`;
}
