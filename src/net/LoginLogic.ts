import { ClientVersion } from '../core/ClientVersion';
import { ComFunConfig } from '../core/ComFunConfig';
import { channel, setEdition } from '../core/edition';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { handlers, loginHooks, resetHooks } from '../core/features';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { PlatformType } from '../core/PlatformType';
import { prompt } from '../core/prompt';
import { type DataRequest, Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { SentTexts } from '../core/SentTexts';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { getJson } from '../engine/Http';
import { report } from '../engine/report';
import { storage } from '../engine/Storage';
import { timer } from '../engine/Timers';
import type { PlayerVipInfoData } from '../platform/PlayerVipInfoData';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { vipStatus, type VipStatus } from '../platform/vipStatus';
import { Proto, type Reply } from '../proto/Proto';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { forgetTyped } from './accounts';
import { LOGIN_HOOKS, RESET_HOOKS, runHooks } from './loginOrder';
import type { PlayerLoginData } from './PlayerLoginData';
import { MAINTENANCE, type RecentServer, type ServerEntry } from './ServerEntry';

export type LoginReply = Reply<'ProtoPlayer_PlayerLoginReq'>;

/** Requests that the features send around a login, in the order of their sending. */
export interface LoginWaves {
  /** Sent together with the login request. */
  withLogin: DataRequest[];
  /** Sent after the login reply. The first scene waits for some of the replies. */
  afterReply: DataRequest[];
  /** Sent when the first scene is shown. */
  withFirstScene: DataRequest[];
  /**
   * Sent two, three and four seconds after the first scene is shown: data that no screen waits for, such as red dots.
   */
  later: [DataRequest[], DataRequest[], DataRequest[]];
}

const MS_UNTIL_FIRST_HEARTBEAT = 300;
const MAINTENANCE_TEXT = 5;
/** Up to this level a player starts on the campaign map, later in his city. */
const LAST_LEVEL_ON_MAP = 29;
/**
 * Value of `reply.oper` for accounts of the distribution channel Tavo (a platform that offers the game).
 * `takeChannelLook` then treats a desktop page without a channel as a page of Tavo.
 */
const TAVO_ACCOUNT = 5;
/** Stored value with which the window with the results of automatic building opens. */
const OPENS_WINDOW = '1';
const LONGEST_USUAL_NAME = 31;
/** Type of the report about a long player name. */
const LONG_NAME_REPORT = 1;

/**
 * Steps and data of a login.
 *
 * `sendGetLoginInfoMsg` takes the account, and `getPlayerRencentInfo` asks on which servers it has played. When the
 * player has chosen a server, `sendLoginMsg` connects to it and sends the login request with the first requests for
 * data. The reply calls `onReceiveLogin`, which opens the first scene. `onChanceSceneSuccess` then requests the rest.
 */
export class LoginLogic {
  static readonly GAME_STORAGE_SERVAR_ID = 'GAME_SERVAR_ID';
  static readonly GAME_SHOW_USER_AGREEMENT = 'GAME_SHOW_USER_AGREEMENT';
  static readonly PLAYER_LOGIN_NUM = 'PLAYER_LOGIN_NUM';

  static waves: LoginWaves = { withLogin: [], afterReply: [], withFirstScene: [], later: [[], [], []] };

  /** Loads the files that the game needs after the login. Returns null if they are already loaded. */
  static loadGame: () => Promise<void> | null = () => null;

  static PlayerLoginInfo: PlayerLoginData | null = null;
  /** Account that the player has entered while `loadGame` is still loading the game's files. */
  static nextAccount: PlayerLoginData | null = null;
  static serverList: ServerEntry[] | null = null;
  static selectServer: ServerEntry | null = null;
  static ThisSetverId: number | null = null;
  static IsReconnect = false;
  /**
   * Whether the server has ended the session, for instance because the account logged in elsewhere. Without this flag
   * the client would log in again at once and end the other session.
   */
  static wasLoggedOutElsewhere = false;
  /** The account's characters on other servers, by server id. */
  static readonly PlayerInfo = new Map<string, RecentServer>();
  static getPlayerInfoFlag = false;
  static getPlayerInfoTime = 0;
  /**
   * Identifies the latest request for `PlayerInfo` until its reply arrives. Replies to earlier requests are ignored.
   */
  static getPlayerInfoRequest: object | null = null;
  static PlayerBlueVipInfo: PlayerVipInfoData | null = null;
  static updateCheckFlag = false;
  static isInitPlatform = false;
  static loginData: { account?: string } = {};

  // Account, server and login request

  /** Calls `run` once the game's files are loaded. */
  static withGame(run: () => void): void {
    const loading = LoginLogic.loadGame();
    if (loading) void loading.then(run);
    else run();
  }

  /** Called when the player has entered his account: finds out on which servers the account has played. */
  static sendGetLoginInfoMsg(account: PlayerLoginData): void {
    LoginLogic.nextAccount = account;
    // Runs the function when the game's files are loaded.
    LoginLogic.withGame(() => {
      // The player may have entered a different account while the files were loading.
      if (LoginLogic.nextAccount !== account) return;
      LoginLogic.nextAccount = null;
      // Removes the previous account's servers now, because the request for the new account's servers may fail.
      if (LoginLogic.PlayerLoginInfo?.passport !== account.passport) LoginLogic.PlayerInfo.clear();
      LoginLogic.PlayerLoginInfo = account;
      LoginLogic.getPlayerRencentInfo(account.passport, account.platform);
      GameEventManager.event(GameEventType.LOGIN_ACCOUNT_LOGIN_SUC);
    });
  }

  /**
   * Requests from the host page on which servers the account has played. The reply decides which server is selected
   * first, and the server list shows the account's characters.
   */
  static getPlayerRencentInfo(account: string, platform: string): void {
    if (!hostPage.playerUrl) return;
    const channel = hostPage.mainTestChannel || platform;
    const url = `${hostPage.playerUrl}&type=query&loginname=${encodeURIComponent(account)}&platform=${encodeURIComponent(channel)}`;
    const request = {};
    // The login screen waits some seconds for the reply to this request before it suggests a server.
    LoginLogic.getPlayerInfoRequest = request;
    LoginLogic.getPlayerInfoFlag = false;
    LoginLogic.getPlayerInfoTime = TimeUtil.curTimeStamp;
    getJson(
      url,
      Callback.of(LoginLogic, LoginLogic.recentServersLoaded, [request]),
      Callback.of(LoginLogic, LoginLogic.recentServersFailed, [request]),
    );
  }

  /** Called with the servers where the account has played. The login screen then selects the latest one. */
  private static recentServersLoaded(request: object, reply: unknown): void {
    const isOutdated = LoginLogic.getPlayerInfoRequest !== request;
    if (isOutdated) return;
    // The request is finished, even if its reply is damaged.
    LoginLogic.getPlayerInfoRequest = null;
    LoginLogic.getPlayerInfoFlag = true;
    if (Array.isArray(reply)) {
      LoginLogic.PlayerInfo.clear();
      for (const server of reply as (RecentServer | null)[])
        if (server) LoginLogic.PlayerInfo.set(String(server.serverid), server);
    }
    // `Main` starts the game when this is more than 0.
    hostPage.serverListReaday = Number(hostPage.serverListReaday ?? 0) + 1;
    GameEventManager.event(GameEventType.LOGIN_SERVERLIST_UPDATA);
  }

  private static recentServersFailed(request: object): void {
    if (LoginLogic.getPlayerInfoRequest === request) LoginLogic.getPlayerInfoRequest = null;
  }

  /** Returns the id of the server where the account logged in last, or -1 if none is known. */
  static getRecentLoginServer(): number {
    let latest: RecentServer | null = null;
    for (const record of LoginLogic.PlayerInfo.values())
      if (!latest || Number(record.uptime) > Number(latest.uptime)) latest = record;
    return latest ? Number(latest.serverid) : -1;
  }

  /** Whether the host page lists this player's address or account as a tester. */
  static isWhitelist(): boolean {
    const { self_ip: address, whitelist, whiteacconut } = hostPage;
    if (address && listed(whitelist, address)) return true;
    const account = LoginLogic.PlayerLoginInfo?.passport;
    return !!account && listed(whiteacconut, account);
  }

  /**
   * Logs in on the selected server. Without a connection this function first opens one, which then calls the function
   * again with `afterOpen`. `reconnect` means that the player is already in the game.
   */
  static sendLoginMsg(afterOpen = false, reconnect = false): void {
    const account = LoginLogic.PlayerLoginInfo;
    const server = LoginLogic.selectServer;
    if (!account || !server || !LoginLogic.mayEnter(server)) return;
    const socket = ManageBasis.GameSocket;
    const isConnected = afterOpen || socket.isConnected();
    if (!isConnected) {
      socket.host = server.ip;
      socket.port = server.port;
      LoginLogic.ThisSetverId = Number(server.id);
      // Add the listener before `connect`, because `connect` may open the connection at once.
      GameEventManager.on(GameEventType.SOCKET_OPEN, LoginLogic, LoginLogic.sendLoginMsg, [true, reconnect]);
      socket.connect();
      return;
    }

    GameEventManager.off(GameEventType.SOCKET_OPEN, LoginLogic, LoginLogic.sendLoginMsg);
    LoginLogic.IsReconnect = reconnect;
    // The login screen selects this server again at the account's next visit.
    storage.setText(`${LoginLogic.GAME_STORAGE_SERVAR_ID}:${account.passport}`, String(server.id));
    // Cancels the postponed requests of the previous login, because this login sends them again.
    LoginLogic.clearLater();
    ManageBasis.SdkProcess.passport = account.passport;
    LoginLogic.sendAccount(account, server);
    // Reads the player's membership of the host platform. `onReceiveLogin` sends it when the server knows the player.
    ManageBasis.SdkProcess.GetBlueVipInfoSucess(false);
    sendWave(LoginLogic.waves.withLogin);
  }

  /** Whether the player can log in on this server now. */
  private static mayEnter(server: ServerEntry): boolean {
    const isAppRestarting = LoginLogic.switchServerList(server);
    if (isAppRestarting) return false;
    // Testers may enter a server during maintenance.
    const isClosed = server.status === MAINTENANCE && !LoginLogic.isWhitelist();
    if (isClosed) prompt(MAINTENANCE_TEXT);
    return !isClosed;
  }

  /**
   * The distribution channel Corvak has one server list for tests and one for players. If `server` is in the list that
   * the app does not use now, switches to that list, restarts the app and returns true.
   */
  private static switchServerList(server: ServerEntry): boolean {
    if (String(hostPage.testchannel) !== PlatformType.Corvak_Android || !hostPage.pretestServer) return false;
    const isTestServer = listed(hostPage.pretestServer, server.id);
    const usesTestList = Number(hostPage.pre_status) === 1;
    if (isTestServer === usesTestList) return false;
    ManageBasis.SdkProcess.SetPreTestStatus(isTestServer ? 1 : 0);
    return true;
  }

  /** Sends the login request itself. The server creates an unknown account, except if `isKnown` is set. */
  private static sendAccount(account: PlayerLoginData, server: ServerEntry): void {
    ManageBasis.GameSocket.sendMsg(Proto.API.ProtoPlayer_PlayerLoginReq, {
      passport: account.passport,
      password: account.password,
      platform: String(SysGameConfig.EquipmentPlatform),
      channelId: account.channelId,
      otherParam: account.otherParam,
      isKnown: account.isKnown || undefined,
      cert: account.cert,
      serverId: Number(server.id),
      version: ClientVersion.buildVersion,
      loginAdd: hostPage.lastDayLoginAdd || TemplateReader.getLanguageById(Text.UNKNOWN_PLACE),
      edition: Number(channel()) || 0,
    });
  }

  /**
   * Called when the server has changed data that it sends only at a login. The client logs in again while the game
   * continues. The random delay prevents that all clients log in at the same moment.
   */
  static logInAgainSoon(): void {
    timer.once(Requests.spreadDelay(), LoginLogic, LoginLogic.logInAgain);
  }

  private static logInAgain(): void {
    if (ManageBasis.GameSocket.isConnected()) LoginLogic.sendLoginMsg(false, true);
  }

  static signOut(): void {
    forgetTyped();
    ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true);
  }

  // Login reply and the requests that follow it

  /**
   * Called when the server has accepted the login: takes the player's data, requests the data of all features and opens
   * the game's first scene.
   */
  static onReceiveLogin(reply: LoginReply): void {
    const { CharData, DataStatistics, GameSocket, SceneManage, SdkProcess } = ManageBasis;
    const isFirstLogin = !LoginLogic.IsReconnect;
    GameConfig.serverZone = Number(reply.zone || hostPage.serverZone) || 0;
    // Features forget the data of a previous player. After a reconnection they continue.
    if (isFirstLogin) LoginLogic.prepareFeatures();
    LoginLogic.storeReply(reply);
    // A player who has never changed these settings hears music and sound, even if the previous player on this device
    // had turned them off.
    const isOff = (key: string) => Number(GameLocalStorage.getItem(key) ?? 1) !== 1;
    // Sets `musicMuted` only if its value changes, because unmuting restarts the music.
    if (QF_SoundManager.musicMuted !== isOff('music')) QF_SoundManager.musicMuted = isOff('music');
    QF_SoundManager.soundMuted = isOff('sound');
    LoginLogic.takeAutomaticBuilding(reply);

    // Requests the data of the features, and repeats failed requests when the player opens a panel.
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, Requests, Requests.askAgain);
    sendWave(LoginLogic.waves.afterReply);
    GameEventManager.event(GameEventType.LOGIN_REGISTER_SUCCESS);
    timer.once(MS_UNTIL_FIRST_HEARTBEAT, GameSocket, GameSocket.sendHeartbeat);

    // Reports the login to the distribution channel, the statistics and the service for error reports.
    SdkProcess.UserUploadData(UserUploadDataType.ENTER_GAME);
    DataStatistics.LoginUpload();
    hostPage.errorReports?.setUser(`${CharData.playerUid}_${CharData.charName}`);
    // The page then calls `SrvListHandler`, which checks for a newer version of the game.
    askHostPage('requestSrvList');

    // After a reconnection the player stays where he is.
    const isOnLoginScreen = SceneManage.CurrSceneID === SceneType.LOGIN;
    if (isOnLoginScreen) LoginLogic.openFirstScene();
    // Sends the requests that otherwise follow when the first scene is open.
    else LoginLogic.onChanceSceneSuccess();

    // Sends the player's membership of the platform that hosts the game.
    SdkProcess.GetBlueVipInfoSucess();
    // Reports very long player names.
    LoginLogic.CheckSendSpecialInfoByType();
    if (isFirstLogin) {
      const logins = Number(GameLocalStorage.getItem(LoginLogic.PLAYER_LOGIN_NUM) ?? 0);
      GameLocalStorage.setItem(LoginLogic.PLAYER_LOGIN_NUM, logins + 1);
    }
  }

  /** Lets all features prepare for a new player. Not needed after a reconnection, when they continue. */
  private static prepareFeatures(): void {
    runHooks(LOGIN_HOOKS, loginHooks, hookFailed);
    // The main screen offers no random activities until all data has arrived.
    if (ManageBasis.ActivityLogic) ManageBasis.ActivityLogic.PercentActDelay = true;
    CommonLabelController.clearData();
    // Only a first login clears this flag. After a reconnection the animation of the city reset must continue, because
    // it restores the map at its end.
    GameDataConfig.IS_RESET_SERVETMISSION = false;
  }

  /** Takes the settings, the clock, the session's token and the player's data from the login reply. */
  private static storeReply(reply: LoginReply): void {
    const { CharData, GameSocket, classes } = ManageBasis;
    SysGameConfig.Platform = reply.oper;
    setEdition(reply.edition);
    SysGameConfig.TempVersion = String(reply.tempVer);
    LoginLogic.takeChannelLook(reply.oper);
    GameDataConfig.IS_WHITE_USER = LoginLogic.isWhitelist();
    // The red dot of the temple's drum may appear again.
    GameDataConfig.TEMLE_DRUM_RED = true;
    // `CharData.time` is computed from these two: the server's time, and the device's time at the same moment.
    CharData.loginServerTime = reply.serverTime;
    CharData.loginClickTime = TimeUtil.curTimeStamp;
    if (classes.CampaginLogic) classes.CampaginLogic.maxAssist = Number(reply.maxAssist);
    // `true`: the player is logged in, even if the token is empty.
    GameSocket.setToken(reply.token, true);
    CharData.initData(reply);
    CharData.CharloginTime = CharData.time;
  }

  /**
   * Makes a desktop page without a distribution channel look like a page of Tavo if the account belongs to Tavo. `oper`
   * is the account's channel. The login screen undoes this when it opens again (`isInitPlatform`).
   */
  private static takeChannelLook(oper: number): void {
    const { SdkProcess } = ManageBasis;
    const hasChannel = SdkProcess.platform !== '0';
    if (hasChannel || SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC) return;
    GameLocalStorage.isPlatformDebug = true;
    if (oper !== TAVO_ACCOUNT) return;
    LoginLogic.isInitPlatform = true;
    SdkProcess.platform = hostPage.testchannel = PlatformType.Tavo_Android_New;
  }

  /**
   * Stores the state of automatic building. If it is running, or has built something while the player was away, a
   * window with the results opens later.
   */
  private static takeAutomaticBuilding(reply: LoginReply): void {
    const end = num(reply.automaticBuildTime);
    const { BuildData } = ManageBasis.classes;
    if (BuildData) {
      BuildData.m_nAutoCreateEndTime = end;
      BuildData.m_strAutoCreateLog = reply.buildLogStr;
    }
    const isRunning = end > ManageBasis.CharData.time;
    // The server sends `buildLogUpdateTime` only once after the end of automatic building.
    const hasJustEnded = end === 0 && num(reply.buildLogUpdateTime) > 0;
    if (isRunning || hasJustEnded)
      GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT, OPENS_WINDOW);
  }

  /** Opens the campaign map for a new player and the city for an advanced one. */
  private static openFirstScene(): void {
    const isAdvanced = ManageBasis.CharData.lv > LAST_LEVEL_ON_MAP;
    const scenes = isAdvanced ? [SceneType.HOME, SceneType.WMAP] : [SceneType.WMAP, SceneType.HOME];
    // `changeScene` returns false for a scene that is still closed for this player. The next scene in `scenes` opens
    // then.
    scenes.some((scene) =>
      ManageBasis.SceneManage.changeScene(scene, false, Callback.of(LoginLogic, LoginLogic.onChanceSceneSuccess)),
    );
  }

  /** Called when the first scene is shown, and after a reconnection: requests the data that the login did not need. */
  static onChanceSceneSuccess(): void {
    GameEventManager.event(GameEventType.EVENT_PERCENTACTUPDATE_TIMECLEAR);
    sendWave(LoginLogic.waves.withFirstScene);
    timer.once(2000, LoginLogic, LoginLogic.delaySendMsg1);
    timer.once(3000, LoginLogic, LoginLogic.delaySendMsg2);
    timer.once(4000, LoginLogic, LoginLogic.delaySendMsg3);
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.GAME_MAINSTART);
  }

  static delaySendMsg1(): void {
    sendWave(LoginLogic.waves.later[0]);
  }

  static delaySendMsg2(): void {
    sendWave(LoginLogic.waves.later[1]);
  }

  static delaySendMsg3(): void {
    // The main screen offers random activities only from now on, not during the login.
    if (ManageBasis.ActivityLogic) ManageBasis.ActivityLogic.PercentActDelay = false;
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_PERCENTACTUPDATE);
    sendWave(LoginLogic.waves.later[2]);
  }

  /** Cancels the requests that a login sends a few seconds later. */
  private static clearLater(): void {
    for (const wave of [LoginLogic.delaySendMsg1, LoginLogic.delaySendMsg2, LoginLogic.delaySendMsg3])
      timer.clear(LoginLogic, wave);
  }

  /** Called when the login scene opens: removes all data of the player and the server. */
  static disConnect(): void {
    const hasGameJustStarted = !LoginLogic.serverList;
    if (hasGameJustStarted) return;
    LoginLogic.clearLater();
    timer.clear(LoginLogic, LoginLogic.logInAgain);
    timer.clear(ManageBasis.GameSocket, ManageBasis.GameSocket.sendHeartbeat);
    GameEventManager.off(GameEventType.SOCKET_OPEN, LoginLogic, LoginLogic.sendLoginMsg);
    // The offices in cities are unknown until the server sends them again.
    if (ManageBasis.CityData) ManageBasis.CityData.bInitInfo = false;
    runHooks(RESET_HOOKS, resetHooks, hookFailed);
    Requests.clearData();
    SentTexts.clearData();
    LoginLogic.IsReconnect = false;
  }

  // Server time, and updates of the game's files

  static recvSetTimestamp(milliseconds: number): void {
    setServerTime(milliseconds / 1000);
  }

  static recvHeartbeat({ serverTimestamp }: Reply<'ProtoPlayer_PlayerHeartbeatReq'>): boolean {
    if (serverTimestamp > 0) setServerTime(serverTimestamp);
    return true;
  }

  /** Restarts the client if the host page offers a newer version of the game's files. */
  static checkUpdate(): void {
    if (!LoginLogic.updateCheckFlag) return;
    const offeredVersions = entries(LoginLogic.isWhitelist() ? hostPage.resVerTest : hostPage.resVer)
      .map(Number)
      .filter((version) => !Number.isNaN(version));
    if (!hostPage.resURL || !offeredVersions.length) return;
    const newest = Math.max(...offeredVersions);
    console.debug(`newest version ${newest}, running ${ResConfig.CURR_VERSION}`);
    // Does the same as when the server announces a new version.
    if (newest > ResConfig.CURR_VERSION) handlers.get('ProtoServer_VersionUpgradeReq')?.({ reLogin: true } as never);
  }

  // Membership of the host platform, and settings applied after a login

  static sendGetBlueVipInfoMsg(membership: PlayerVipInfoData): void {
    Requests.send(Proto.API.ProtoPlayer_PlayerBlueDiamondSignReq, { key: membership.key });
  }

  /** Called when the server has stored the membership: the windows with gifts for members are drawn again. */
  static reqGetBlueVipInfoMsg(): void {
    GameEventManager.event(GameEventType.BLUE_VIP_UPDATE);
  }

  /** Whether the player can claim a gift for members of the host platform. */
  static getBlueVipStatusByTemp(
    row: Parameters<typeof vipStatus>[1],
    activity: Parameters<typeof vipStatus>[2],
    byLevel = false,
  ): VipStatus {
    return vipStatus(LoginLogic.PlayerBlueVipInfo, row, activity, byLevel);
  }

  /** Reports a player name longer than `LONGEST_USUAL_NAME` to the server, once for each player and device. */
  static CheckSendSpecialInfoByType(): void {
    const { CharData, SdkProcess, classes } = ManageBasis;
    const isUsualName = CharData.charName.length <= LONGEST_USUAL_NAME;
    if (isUsualName) return;
    // Set by `recvSpecialInfoByType` when the server has received the report.
    const wasReported = ComFunConfig.LoadLocalUserData(`UIDPLAYER${CharData.playerUid}`);
    if (wasReported) return;
    const info = JSON.stringify({
      name: CharData.charName,
      passport: SdkProcess.passport || '',
      autosid: hostPage.autoSid || 0,
      sid: LoginLogic.selectServer?.id,
      opserview: GameConfig.opserview,
      time: TimeUtil.curTimeStamp,
      SpecialInfoByType: LONG_NAME_REPORT,
    });
    classes.ActivitySdkNewLogic.sendSpecialInfoByType(LONG_NAME_REPORT, info);
  }
}

/** Sends a group of requests after a login. An error in one of them does not stop the others. */
function sendWave(wave: readonly DataRequest[]): void {
  for (const request of wave) {
    // The next login sends all requests again.
    if (!ManageBasis.GameSocket.isConnected()) return;
    try {
      Requests.ask(request);
    } catch (error) {
      report('a request of the login failed', error);
    }
  }
}

function hookFailed(name: string, error: unknown): void {
  report(`${name} failed at a login`, error);
}

/** Sets the game's clock to the server's time. */
function setServerTime(seconds: number): void {
  const now = TimeUtil.curTimeStamp;
  TimeUtil.refTimeStampVal(seconds);
  if (!ManageBasis.CharData) return;
  ManageBasis.CharData.loginServerTime = seconds;
  ManageBasis.CharData.loginClickTime = now;
}

/** Returns the entries of a list from the host page, which is an array or a text with commas. */
function entries(list: unknown): string[] {
  if (list === undefined || list === null || list === '') return [];
  return (Array.isArray(list) ? list : String(list).split(',')).map((entry) => String(entry).trim());
}

/** Whether `list`, a list from the host page, contains `entry`. */
function listed(list: unknown, entry: unknown): boolean {
  return entries(list).includes(String(entry));
}
