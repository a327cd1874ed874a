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
import { type Body, type Code, Requests } from '../core/Requests';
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

type Response = NonNullable<Messages['Proto.Message']['response']>;

const { API } = Proto;
const LOGIN = API.ProtoPlayer_PlayerLoginReq;
const HEARTBEAT = API.ProtoPlayer_PlayerHeartbeatReq;
const KICK = API.ProtoPlayer_PlayerKickReq;
const OFFICER_SEAT = API.ProtoCityPos_CityPosCommonReq;
/** Some servers push these and answer nobody who asks for them. */
const MAY_STAY_SILENT = new Set<number>([
  API.ProtoPlayer_PlayerSyncLocalAttrReq,
  API.ProtoFaction_FactionGetAllCityInfoReq,
  API.ProtoFaction_FactionGetInfoReq,
]);

const SUCCESS = 1;
const FATAL = 11;
const SESSION_OVER = 96;
const SERVER_FAILED = 500;
const SEAT_CHANGED = 3112;
/** This request is refused without a word to the player. */
const QUIET_CODE = 101;
const QUIET_REFUSAL = 3;
/** Messages under this code mean nothing to this client. */
const IGNORED_CODE = 728;

const FATAL_ERROR_TEXT = 1106061;

const WAIT_DELAY = 800;
const WAIT_MOST = 5000;

/** The one connection to the game server. Every request leaves and every message enters through it. */
export class GameSocket {
  /** Milliseconds between two looks at the connection. */
  static readonly HEARTBEAT_SEND_MAX_TIME = 10_000;
  /** Milliseconds of silence after which the session counts as dead. */
  static readonly HEARTBEAT_RECV_MAX_TIME = 30_000;
  /** Seconds; a hidden page may ask only once a minute. */
  private static readonly LONGEST_SILENCE = 150;
  /** Seconds after which a reply is late, and after which the session ends. */
  static readonly SEND_OVERTIME = 3;
  static readonly SEND_OFFLINE_TIME = 15;

  /** Who takes the answers and pushes of a request. */
  static readonly PacketHandler = handlers;

  private static _inst: GameSocket | null = null;

  static get inst(): GameSocket {
    return (GameSocket._inst ??= new GameSocket());
  }

  m_hSocket: Socket | null = null;
  m_strHost = 'localhost';
  m_nPort = 8888;
  m_nMsgSequence = 1;
  /** Answers to earlier ones come again after a cut line. */
  private firstOfLine = 1;
  /** All that was missed on the last line has come. */
  isCaughtUp = true;
  m_strSocketToken = '';
  /** A login has been answered. Some servers know their players by their lines, and give no token. */
  private hasBegun = false;
  /** What a mended line goes on with, if the server offers that. It lets it end no session that has begun since. */
  private session = '';
  /** Number of the last frame that left before a login was answered. */
  private sentTooEarly = 0;
  /** When the last request of each code was sent, in device seconds. */
  readonly sendCheckObj = new Map<number, number>();
  m_lastSendHeartbeatTime = 0;
  m_lastReavHeartbeatTime = TimeUtil.curTimeStamp;
  /** Off while a socket is taken down, so that what it reports meanwhile opens no box. */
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

  connect(): void {
    if (GameConfig.debugMsg === 1) return;
    const address = this.address();
    console.debug(`connecting to ${address}`);
    this.disConnect();
    const socket = new Socket();
    this.m_hSocket = socket;
    this.firstOfLine = this.m_nMsgSequence;
    socket.on('open', this, this.openHandler);
    socket.on('message', this, this.receiveHandler);
    socket.on('close', this, this.closeHandler);
    socket.on('error', this, this.errorHandler);
    this.m_lastSendHeartbeatTime = this.m_lastReavHeartbeatTime = TimeUtil.curTimeStamp;
    socket.connect(address);
  }

  /** Takes the connection down without telling anybody but those who wait for an answer. */
  disConnect(): void {
    this.isCaughtUp = false;
    const socket = this.m_hSocket;
    if (!socket) return;
    this.isShowMessage = false;
    this.m_hSocket = null;
    socket.offAllCaller(this);
    socket.clean();
    Requests._lost();
    CommonWait.stopAll();
    this.isShowMessage = true;
  }

  isConnected(): boolean {
    return !!this.m_hSocket?.connected;
  }

  /** The player is in, and may ask. */
  isIn(): boolean {
    return this.isConnected() && this.hasBegun;
  }

  /** He is in, and the line cannot have died while his device slept. */
  isAlive(): boolean {
    return this.isIn() && TimeUtil.curTimeStamp - this.m_lastReavHeartbeatTime < GameSocket.LONGEST_SILENCE;
  }

  setToken(token: string, hasBegun = !!token): void {
    this.m_strSocketToken = token;
    this.hasBegun = hasBegun;
  }

  /** Answers whether the frame was sent. Without a connection the session ends. */
  sendMsg<C extends Code>(code: C, body: Body<C> | null = null, wait = 0, guide: number | null = null): boolean {
    const name = requestName(code);
    if (!name) {
      report(`no request has the code ${code}`);
      return false;
    }
    if (!this.hasBegun && code !== HEARTBEAT && code !== LOGIN)
      report(
        `${name} is sent before the login is answered and will be refused; what a login asks stands in loginWaves.ts`,
      );
    if (GameConfig.isShowLog) this.logSent(code, name, body, wait, guide);
    const sequence = this.m_nMsgSequence;
    const frame = encodeRequest(name, (body ?? undefined) as never, {
      sequence,
      token: code === LOGIN ? '' : this.m_strSocketToken,
      guide: guide ?? undefined,
      session: code === LOGIN && LoginLogic.IsReconnect ? this.session : undefined,
    });
    if (!this.m_hSocket?.send(frame)) {
      this.sendTimeOut();
      return false;
    }
    this.m_nMsgSequence++;
    if (!this.hasBegun) this.sentTooEarly = sequence;
    if (code !== HEARTBEAT && code !== LOGIN) Requests._sent(code, sequence);
    if (code !== HEARTBEAT && !MAY_STAY_SILENT.has(code) && !this.isLoginScene)
      this.sendCheckObj.set(code, TimeUtil.curTimeStamp);
    if (wait === 1) GameUI.inst.showLoadingCircle();
    else if (wait === 2) CommonWait.starWait(waitKey(code), WAIT_DELAY, WAIT_MOST);
    return true;
  }

  sendHeartbeat(): void {
    this.m_lastSendHeartbeatTime = TimeUtil.curTimeStamp;
    this.sendMsg(HEARTBEAT);
  }

  /** The connection is gone or of no use: the way back depends on where the player is. */
  sendTimeOut(): void {
    this.sendCheckObj.clear();
    this.disConnect();
    if (this.isLoginScene) {
      this.ShowBackLoginMessage(Text.CONNECTION_LOST);
    } else if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT)) {
      ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_SOCKET_RECONNECT);
    }
  }

  /** Ends the session behind a box that starts the client again. */
  ShowBackLoginMessage(languageId: TextId): void {
    if (!this.isShowMessage || MessageBox.IsShowByPopupID(MessageBoxID.COM_GAMESOCKET_ERROR)) return;
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_SOCKET_RECONNECT)) return;
    stage.keyboardFocus?.blur();
    this.sendCheckObj.clear();
    this.setToken('');
    this.disConnect();
    this.showRestartBox(languageId, this.backToLogin);
  }

  /** Each second: late replies show the circle, replies that do not come end the session. */
  checkSendOvertime(): void {
    let late = false;
    for (const [code, sentAt] of this.sendCheckObj) {
      const age = TimeUtil.curTimeStamp - sentAt;
      if (age <= GameSocket.SEND_OVERTIME) continue;
      if (age >= GameSocket.SEND_OFFLINE_TIME) {
        GameUI.inst.remvoveLoadingCircle();
        timer.clear(this, this.checkSendOvertime);
        this.sendTimeOut();
        console.debug(`客户端说：您下线吧 code:${code}`);
        return;
      }
      late = true;
      console.debug(`the reply to ${requestName(code)} is late`);
    }
    if (late) GameUI.inst.showLoadingCircle();
    else GameUI.inst.remvoveLoadingCircle();
  }

  updateHeartbeat(): boolean {
    if (!this.isConnected()) return false;
    const limit = GameSocket.HEARTBEAT_RECV_MAX_TIME / 1000;
    const now = TimeUtil.curTimeStamp;
    const silence = now - this.m_lastReavHeartbeatTime;
    if (GameConfig.isShowLog)
      console.debug(`last message ${this.m_lastReavHeartbeatTime}, now ${now}, silent for ${silence} s`);
    if (now - this.m_lastSendHeartbeatTime < limit && silence >= limit) {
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

  receiveHandler(data: Uint8Array): void {
    this.m_lastReavHeartbeatTime = TimeUtil.curTimeStamp;
    let message: Messages['Proto.Message'];
    try {
      message = decode('Proto.Message', data);
    } catch (error) {
      report(`a frame of the server cannot be read: ${error instanceof Error ? error.message : error}`);
      return;
    }
    const code = message.header?.code ?? 0;
    const serverTime = num(message.header?.timestamp ?? 0);
    if (serverTime > 0) LoginLogic.recvSetTimestamp(serverTime);
    this.sendCheckObj.delete(code);
    const name = requestName(code);
    if (!name) {
      report(`receive code error code:${code}`);
      return;
    }
    const errno = message.response?.errno ?? 0;
    const answered = message.header?.answered ?? 0;
    if (answered > 0 && answered < this.firstOfLine && !Requests._isMissed(answered)) return;
    const isOfLine = answered >= this.firstOfLine || !Requests.areNamed;
    if (!this.isCaughtUp && this.hasBegun && code !== LOGIN && isOfLine) {
      this.isCaughtUp = true;
      Requests._caughtUp();
    }
    if (code === LOGIN && errno === SUCCESS) this.session = message.header!.session;
    console.debug(errno === SUCCESS ? `code:${code}_success` : `code:${code}_errno:${errno}`);
    Requests._received(code, answered, errno, () => {
      if (errno === FATAL) {
        this.showRestartBox(FATAL_ERROR_TEXT, this.clickClose);
        return;
      }
      CommonWait.stopWait(waitKey(code));
      // A heartbeat that overtakes the login is refused; the session has not ended, it only begins.
      const isEarly = answered > 0 ? answered <= this.sentTooEarly : !this.hasBegun;
      if (errno === SESSION_OVER && code !== LOGIN && isEarly) return;
      if (errno === SUCCESS) this.dispatch(code, name, message.response!);
      else this.refused(code, errno, message.response);
    });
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

  private address(): string {
    const secure =
      SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC
        ? globalThis.location?.protocol === 'https:' || hostPage.socketprotocol === 'wss:'
        : String(hostPage.testchannel) === PlatformType.Dunsel_Android_KRPD || hostPage.socketprotocol === 'wss:';
    return `${secure ? 'wss' : 'ws'}://${this.m_strHost}:${this.m_nPort}`;
  }

  private dispatch(code: number, name: RequestName, response: Response): void {
    try {
      // A server may leave out what is empty.
      const reply = decode(replyType(name), response.body?.value ?? new Uint8Array(), safeText);
      if (GameConfig.isShowLog)
        console.debug(`code:${code} ${TimeUtil.getDateTimeStr(TimeUtil.curTimeStamp, TimeUtil.hms)} ${toLog(reply)}`);
      if (code === HEARTBEAT) {
        LoginLogic.recvHeartbeat(reply as never);
      } else if (code === KICK) {
        this.kicked((reply as Messages['ProtoPlayer.PlayerKickResp']).errorId);
      } else {
        const handler = GameSocket.PacketHandler.get(name);
        if (handler) handler(reply as never);
        // Some windows only want to know that it has come. A reply without fields only confirms.
        else if (!GameEventManager.eventMsg(code, reply) && code !== IGNORED_CODE && fieldsOf(replyType(name)).length)
          console.error(`未处理的消息 GameSocket.recv: code:${code}, no register.ts names a handler for ${name}`);
      }
    } catch (error) {
      // The next message must not suffer from this one.
      report(`${name} could not be handled`, error);
      ManageBasis.SdkProcess.alertGlobalError(error instanceof Error ? error.message : String(error), name);
    }
  }

  private kicked(reason: number): void {
    console.debug(`the server ended the session, reason ${reason}`);
    if (reason > 0) {
      // A window that tries to come back would only be sent away again.
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_SOCKET_RECONNECT);
      this.ShowBackLoginMessage(reason as TextId);
    } else {
      this.sendAway();
    }
    this.disConnect();
  }

  private sendAway(): void {
    LoginLogic.isSentAway = true;
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }

  private refused(code: number, errno: number, response: Response | undefined): void {
    if (errno === 0) return;
    if (errno === SEAT_CHANGED && code === OFFICER_SEAT) {
      GameEventManager.event(GameEventType.OFFICER_BATTLE_NEED_UPDATE);
      return;
    }
    if (errno === SESSION_OVER) {
      prompt(SESSION_OVER);
      this.sendAway();
      return;
    }
    report(`code:${code}    错误码${errno}`);
    if (code === QUIET_CODE && errno === QUIET_REFUSAL) return;
    if (errno === SERVER_FAILED && response?.exception)
      report(`code:${code}    errno:${errno}\texception:${response.exception}`);
    // Where players choose between servers, another one may have it.
    const isChoice = Number(LoginLogic.serverList?.length) > 1;
    const reason = errno === Text.NO_SUCH_ACCOUNT && isChoice ? Text.NOT_ON_THIS_SERVER : errno;
    prompt(TemplateReader.getLanguageById(reason as TextId) || String(errno));
    if (code === OFFICER_SEAT) GameEventManager.event(GameEventType.OFFICER_CITYPOS_ERROR);
    if (code === LOGIN) GameEventManager.event(GameEventType.LOGIN_REFUSED, reason);
  }

  private showRestartBox(languageId: TextId, ok: () => void): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 2,
      // A server may be newer than the texts.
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

function waitKey(code: number): string {
  return `SocketMsg:${code}`;
}
