import { Text, type TextId } from '../core/texts';
import { ClientVersion } from '../core/ClientVersion';
import { EquipmentPlatformType } from '../core/EquipmentPlatformType';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { askHostPage, hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { ResConfig } from '../core/ResConfig';
import { SceneMusicType } from '../core/SceneMusicType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { loader, type LoadItem } from '../engine/Loader';
import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { storage } from '../engine/Storage';
import { textures } from '../engine/Textures';
import { timer } from '../engine/Timers';
import { closesKeyboardOnly } from '../engine/ui/endsWriting';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { root } from '../engine/ui/UiRoot';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { SceneBasis } from '../ui/framework/SceneBasis';
import { MessageBox } from '../ui/widgets/MessageBox';
import { TextPrompt } from '../ui/widgets/TextPrompt';
import { AccountForm } from './AccountForm';
import { BRELIN_CHANNELS, hasSeenAgreement, showChannel } from './channelLook';
import { LoginLogic } from './LoginLogic';
import { PageButtons } from './PageButtons';
import { currentNotices, type Notice, NoticeWindow } from './NoticeWindow';
import { MAINTENANCE, type ServerEntry } from './ServerEntry';
import { groupServers, REVIEW_SERVER, type ServerGroup, suggestServer, visibleServers } from './serverGroups';
import { ServerListWindow } from './ServerListWindow';
import { MessageBoxKind } from '../core/MessageBoxKind';

const NO_SUCH_SERVER_TEXT = 105770;
const OPENS_AT_TEXT = 105781;
const SERVERS_TEXT = 105722;
const SERVER_LIST_INTERVAL_MS = 5000;
const PACKAGE = 'res/fg/NewLogin.fui';
const ATLAS = 'res/fg/NewLogin_atlas0.webp';
/** Pages of `c_type`: the channel's own login, the game's login form, and the choice of a server. */
const CHANNEL_PAGE = 0;
const FORM_PAGE = 1;
const SERVER_PAGE = 2;
enum ServerButton {
  SHOWS_SERVER,
  /** While the servers where the account has played are loading. */
  LOADING,
}
/** Refusals after which the player can correct the form: wrong password, unknown account. */
const FORM_REFUSALS: readonly number[] = [4, Text.NO_SUCH_ACCOUNT, Text.NOT_ON_THIS_SERVER];
/** Longest time in seconds that `showServerName` waits for the list of servers where the account has played. */
const SECONDS_FOR_RECENT_SERVERS = 500;

/** Whether the client still waits for the list of servers where the account has played. */
function isLoadingRecentServers(): boolean {
  const isRequested = !!LoginLogic.getPlayerInfoRequest;
  return isRequested && TimeUtil.curTimeStamp - LoginLogic.getPlayerInfoTime <= SECONDS_FOR_RECENT_SERVERS;
}

/**
 * The login screen: account, server, notices and user agreement.
 *
 * `SceneEnable` loads the files of the screen, and `loadSuc` shows it (`initUI`), or logs in automatically if the host
 * page provides an account. The player first logs in with his account, in the form (`AccountForm`) or in the login of
 * the distribution channel. Then `accountLoginSuc` shows the choice of a server. "Enter" calls `onGoLogin`, which sends
 * the login request (`doLogin`). `LoginLogic` receives the reply and opens the game, or `loginRefused` is called.
 */
export class LoginScene extends SceneBasis {
  static readonly IMG_BG = 'res/bg/LoginBG/bg.jpg';
  static readonly IMG_LOGO = 'res/bg/LoginBG/logo.webp';
  static readonly PICTURES: LoadItem[] = [LoginScene.IMG_BG, ATLAS, LoginScene.IMG_LOGO].map((url) => ({
    url,
    type: 'image',
  }));

  static noticeList: Notice[] = [];
  static serverGroupArr: ServerGroup[] = [];
  /** Whether the login screen was shown, or skipped by an automatic login. */
  static isOpen = false;
  private static _inst: LoginScene | null = null;

  static get inst(): LoginScene {
    return (LoginScene._inst ??= new LoginScene());
  }

  mainUI: UiOf<'NewLogin/LoginMain'> | null = null;
  private accountForm: AccountForm | null = null;
  serverListUI: ServerListWindow | null = null;
  noticeUI: NoticeWindow | null = null;
  first_login = true;
  notice_show = false;
  /** What the player tapped before account and server were known. Repeated as soon as they are. */
  private postponedTap: (() => void) | null = null;
  private readsAgreement = false;
  private readonly pageButtons = new PageButtons();

  constructor() {
    super();
    LoginScene._inst = this;
  }

  // Entering the scene

  /** Opens the login screen, at the start and after each logout. Ends the previous session and loads the servers. */
  override SceneEnable(): void {
    super.SceneEnable();
    // Undoes `takeChannelLook`, which has made this page look like a page of the previous account's channel.
    if (SysGameConfig.EquipmentPlatform === EquipmentPlatformType.PC && LoginLogic.isInitPlatform) {
      LoginLogic.isInitPlatform = false;
      ManageBasis.SdkProcess.platform = '0';
      hostPage.testchannel = '';
    }
    stage.root.addChild(root.node);
    QF_SoundManager.playerMusic(SceneMusicType.LOGIN);

    LoginScene.noticeList = [];
    this.postponedTap = null;
    this.readsAgreement = false;
    askHostPage('requestNotice');
    stage.on('resize', this, this.resize);
    stage.on('keydown', this, this.handleKey);

    endSession();
    timer.loop(SERVER_LIST_INTERVAL_MS, this, this.getServerList);
    GameEventManager.on(GameEventType.LOGIN_SERVERLIST_UPDATA, this, this.ServerListUpData);
    GameEventManager.on(GameEventType.LOGIN_REFUSED, this, this.loginRefused);
    this.loadRes();
    this.ServerListUpData();
  }

  /** Fits the login screen and its windows to the size of the page. */
  resize(): void {
    // Never 0, because sizes are divided by `scale`.
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight) || 0.01;
    const fullScreenViews = [this.mainUI, this.serverListUI?.view];
    for (const view of fullScreenViews) {
      view?.setScale(scale, scale);
      view?.setSize(stage.width / scale, stage.height / scale);
    }
    const centredWindows = [this.accountForm?.registerWindow.registerUI, this.noticeUI?.view];
    for (const view of centredWindows) {
      view?.setScale(scale, scale);
      view?.setXY((stage.width - view.width * scale) / 2, (stage.height - view.height * scale) / 2);
    }
  }

  /** Loads the pictures and the UI package of the login screen, unless they are loaded already. */
  loadRes(): void {
    const files: LoadItem[] = [...LoginScene.PICTURES, { url: PACKAGE, type: 'buffer' }];
    const missing = files.filter(({ url }) => !loader.has(url));
    if (!missing.length) {
      this.loadSuc();
      return;
    }
    loader.on('error', this, this.loadErr);
    loader.load(missing, Callback.of(this, this.loadSuc));
  }

  loadErr(url: string): void {
    report(`the login screen lacks ${url}`);
  }

  /** Called once the files of the login screen are loaded: logs in automatically, or shows the screen. */
  loadSuc(): void {
    const hasLeftScene = this.isDisposed || !this.parent;
    if (hasLeftScene) return;
    loader.off('error', this, this.loadErr);
    // The host page can name an account and a server.
    const logsInAutomatically = this.checkAutoLogin();
    if (logsInAutomatically) return;
    this.endLoading();
    this.initUI();
    // Loads the rest of the game two frames later, so that the login screen is drawn first.
    timer.frameOnce(2, this, LoginLogic.loadGame);

    // Some host pages load a part of the game themselves. A login that the player has begun waits for that.
    if (typeof hostPage.doLoadMainGame !== 'function') return;
    askHostPage('doLoadMainGame', () => {
      hostPage.hasLoadMain = true;
      const postponedLogin = hostPage.loadMainHandler as (() => void) | undefined;
      hostPage.loadMainHandler = undefined;
      postponedLogin?.();
    });
  }

  /** Logs in without the form if the host page provides account and server. */
  checkAutoLogin(): boolean {
    const servers = hostPage.serverList as ServerEntry[] | undefined;
    if (!hostPage.autoSid || !servers?.length) return false;
    const account = askHostPage<string>('getUidAndtoken');
    if (!account) return false;
    LoginLogic.withGame(() => this.loginAs(account, servers));
    return true;
  }

  /** Logs in automatically: `account` and the id of the server come from the host page. */
  private loginAs(account: string, servers: ServerEntry[]): void {
    const hasLeftScene = this.isDisposed || !this.parent;
    if (hasLeftScene) return;
    this.endLoading();
    this.ServerListUpData();
    const server = servers.find(({ id }) => String(id) === String(hostPage.autoSid));
    if (!server) {
      this.initUI();
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        title: TemplateReader.getLanguageById(Text.WARNING),
        content: TemplateReader.getLanguageById(NO_SUCH_SERVER_TEXT),
      });
      return;
    }

    LoginLogic.selectServer = server;
    // `loginSuccess` only stores the account. `doLogin` logs in with it.
    ManageBasis.SdkProcess.loginSuccess(account);
    const { wasLoggedOutElsewhere } = LoginLogic;
    // A new login would end the session on the player's other device, so he decides himself.
    if (!wasLoggedOutElsewhere) this.doLogin();
    // During maintenance the login is refused, except for testers.
    const mustWait = wasLoggedOutElsewhere || server.status === MAINTENANCE;
    if (mustWait) this.showMainScreen();
  }

  /** Shows the login screen after an automatic login has failed. */
  private showMainScreen(): void {
    if (this.mainUI) return;
    this.initUI();
    this.accountLoginSuc();
  }

  /** Hides the loading screens of the app, the host page and the game. */
  private endLoading(): void {
    LoginScene.isOpen = true;
    ManageBasis.SdkProcess.HideSplash();
    askHostPage('hideLoad');
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.GAME_RES_LOADING);
  }

  // Main screen and login of the account

  /** Shows the login screen: the login form, or the wait for the login of the distribution channel. */
  initUI(): void {
    if (!UiPackage.get('NewLogin')) UiPackage.add(loader.get(PACKAGE));
    const view = this.mainUI ?? this.makeMain();
    if (!view) return;
    view.getChild('lod_bg').url = LoginScene.IMG_BG;
    view.getChild('img_logo').url = LoginScene.IMG_LOGO;
    view.getChild('img_grey').visible = false;
    view.getChild('text_PlaceInfo').text = askHostPage<string>('getSdkPlaceInfo') || '';
    view.getChild('btn_call').visible = false;

    // `showChannel` hides the agreement's check box and `accountLoginSuc` shows it. `onSdkLogin` may call
    // `accountLoginSuc` at once, so `showChannel` must run before it.
    showChannel(view, this);
    const hasOwnForm = GameConfig.isUseSdk === 0;
    view.setPage('c_type', hasOwnForm ? FORM_PAGE : CHANNEL_PAGE);
    if (hasOwnForm) this.accountForm?.fill();
    else this.onSdkLogin();
    this.pageButtons.start();
    this.resize();

    // Ends a tutorial that was running at the logout, because its panels would cover the login screen.
    SysGameConfig.GUIDE_ONGOING = false;
    for (const panel of [PanelManageIdx.GUIDE_DIALOG_MASK, PanelManageIdx.GUIDE_DIALOG_TALK]) {
      if (ManageBasis.PanelManage.IsPanelShow(panel)) ManageBasis.PanelManage.hidePanel(panel);
    }
    view.getChild('text_version').text = `Ver.${ClientVersion.buildVersionClient}.${ResConfig.CURR_VERSION}`;
  }

  /** Creates the login screen with the actions of its buttons. */
  private makeMain(): UiOf<'NewLogin/LoginMain'> | null {
    const view = this.show('LoginMain') as UiOf<'NewLogin/LoginMain'> | null;
    if (!view) return null;
    this.mainUI = view;
    this.accountForm = new AccountForm(view, () => view.setPage('c_type', SERVER_PAGE), this);
    // The dark layer behind a window. The first tap on it only closes the keyboard of a phone.
    view.getChild('img_grey').onClick(this, () => closesKeyboardOnly() || this.onClickBG());
    view.getChild('btn_start').onClick(this, this.onSdkLogin);
    view.getChild('btn_change').onClick(this, this.osSdkSwitchAcc);
    view.getChild('btn_clean').onClick(this, this.onSdkCleanPri);
    view.getChild('btn_detail').onClick(this, this.onClickServerList);
    view.getChild('btn_goin').onClick(this, this.onGoLogin);
    view.getChild('btn_check').onClick(this, this.showTipsUI, [false]);
    view.getChild('btn_call').onClick(this, this.onClickNotice);
    GameEventManager.on(GameEventType.LOGIN_ACCOUNT_LOGIN_SUC, this, this.accountLoginSuc);
    return view;
  }

  /** Creates a window of the login screen. `name` is its component in the package `NewLogin`. */
  show(name: string): UiComponent | null {
    const view = UiPackage.create('NewLogin', name) as UiComponent | null;
    return view && this.addChild(view);
  }

  /** Shows the dark layer behind the window that has just opened. */
  showMask(): void {
    if (this.mainUI) this.mainUI.getChild('img_grey').visible = true;
    this.resize();
  }

  /** Opens the login window of the distribution channel. */
  onSdkLogin(): void {
    timer.clear(this, this.disSdkLogin);
    if (this.mainUI) this.mainUI.getChild('btn_start').visible = false;
    timer.once(4000, this, this.disSdkLogin);
    ManageBasis.SdkProcess.Login();
  }

  /**
   * Called if the login of the distribution channel takes longer than four seconds: shows `btn_start`, which starts it
   * again.
   */
  disSdkLogin(): void {
    if (this.mainUI) this.mainUI.getChild('btn_start').visible = true;
  }

  /** Called when the player wants to log in with another account: returns to the form or to the channel's login. */
  osSdkSwitchAcc(): void {
    LoginLogic.PlayerLoginInfo = LoginLogic.nextAccount = null;
    // `accountLoginSuc` may still wait for the server list, and would then show the servers without an account.
    timer.clear(this, this.accountLoginSuc);
    this.forgetPostponedTap();

    // Dunsel's next login opens at once. On other channels the player opens it with `btn_start`.
    const channel = String(hostPage.testchannel);
    const isDunsel = channel === PlatformType.Dunsel_Android;
    if (isDunsel || BRELIN_CHANNELS.includes(channel)) ManageBasis.SdkProcess.Logout();
    if (isDunsel) ManageBasis.SdkProcess.Login();
    const hasOwnForm = GameConfig.isUseSdk === 0;
    this.mainUI?.setPage('c_type', hasOwnForm ? FORM_PAGE : CHANNEL_PAGE);
    this.disSdkLogin();
  }

  onSdkCleanPri(): void {
    ManageBasis.SdkProcess.JsCommon('cleanPri', {});
  }

  // Account known: choice of the server, and taps that came too early

  /** Called once the account is known: shows the choice of a server, the notices and, in apps, the user agreement. */
  accountLoginSuc(): void {
    // `btn_start` is only for logins that take long.
    timer.clear(this, this.disSdkLogin);
    if (!hostPage.serverList) {
      report('the list of servers is not there yet');
      this.getServerList();
      timer.once(200, this, this.accountLoginSuc);
      return;
    }

    this.mainUI?.setPage('c_type', SERVER_PAGE);
    this.ServerListUpData();
    const channel = String(hostPage.testchannel);
    if (BRELIN_CHANNELS.includes(channel)) this.showBrelinTexts();
    this.checkNoticeList();
    if (SysGameConfig.EquipmentPlatform !== EquipmentPlatformType.PC) this.offerAgreement(channel);
    // The player may have tapped "Enter" before his account was known.
    this.runPostponedTap();
  }

  /**
   * Shows the user agreement of Brelin. Loads the notices again, because each of Brelin's channels has its own, and the
   * channel is known only after the login.
   */
  private showBrelinTexts(): void {
    for (const name of ['text_protocol', 'btn_check'] as const)
      if (this.mainUI) this.mainUI.getChild(name).visible = true;
    const [folder] = String(hostPage.noticeUrl ?? '').split('platformnote_');
    hostPage.noticeUrl = `${folder}platformnote_${ManageBasis.SdkProcess.channel}.txt`;
    // `checkNoticeList` waits until the new notices are loaded.
    hostPage.notice = null;
    askHostPage('requestNotice');
  }

  /**
   * Shows the user agreement in an app, once on each device. On the channel Brelin, the player must instead tick the
   * box `btn_check` before his first login.
   */
  private offerAgreement(channel: string): void {
    if (BRELIN_CHANNELS.includes(channel)) {
      if (this.first_login && this.mainUI) this.mainUI.getChild('btn_check').selected = false;
    } else if (!hasSeenAgreement(channel)) {
      this.showTipsUI(true);
    }
    storage.setText(LoginLogic.GAME_SHOW_USER_AGREEMENT, '1');
  }

  /**
   * Stores a tap that came before account and server are known; `runPostponedTap` repeats it later. If no account is
   * logging in, the tap is ignored.
   */
  private postponeTap(tap: (() => void) | null): void {
    const isLoggingIn = !!(LoginLogic.nextAccount || LoginLogic.PlayerLoginInfo);
    this.postponedTap = isLoggingIn ? tap : null;
    if (this.mainUI) this.mainUI.getChild('text_wait').visible = !!this.postponedTap;
  }

  private forgetPostponedTap(): void {
    this.postponeTap(null);
  }

  /** Repeats the tap that `postponeTap` has stored, but not above the user agreement that the player reads. */
  private runPostponedTap(): void {
    const { postponedTap: earlyTap } = this;
    if (!earlyTap || this.readsAgreement) return;
    this.forgetPostponedTap();
    earlyTap.call(this);
  }

  // Start of the game

  /** Called when the player taps "Enter": logs in on the selected server. */
  onGoLogin(): void {
    const view = this.mainUI;
    if (!view) return;
    if (!LoginLogic.PlayerLoginInfo || !LoginLogic.selectServer) {
      // Repeats the tap as soon as account and server are known.
      this.postponeTap(this.onGoLogin);
      return;
    }
    // Only the channels of Brelin ask the player to accept the user agreement.
    const mustAcceptAgreement =
      BRELIN_CHANNELS.includes(String(hostPage.testchannel)) && !view.getChild('btn_check').selected;
    if (mustAcceptAgreement) {
      this.showTipsUI();
      return;
    }

    // A second tap within two seconds must not log in twice.
    const button = view.getChild('btn_goin');
    button.enabled = false;
    timer.once(2000, this, () => {
      if (!button.isDisposed) button.enabled = true;
    });

    const isGameLoading = typeof hostPage.doLoadMainGame === 'function' && !hostPage.hasLoadMain;
    // `loadSuc` calls the handler once the game is loaded.
    if (isGameLoading) hostPage.loadMainHandler = () => this.doLogin();
    else this.doLogin();
  }

  /** Enter clicks `btn_goin` if the player could tap it now, so not while a window covers it. */
  private handleKey({ key, repeat }: KeyboardEvent): void {
    // The Enter that submits the login form arrives here too: its text field still has the focus.
    if (key !== 'Enter' || repeat || stage.keyboardFocus || !this.mainUI) return;
    const button = this.mainUI.getChild('btn_goin');
    const { x, y } = button.localToStage(button.width / 2, button.height / 2);
    if (stage.input.hitPath(x, y).includes(button.node)) button.fireClick();
  }

  /**
   * Called when the server has refused a login. Closes the connection, and shows the form again if the player can
   * correct it.
   */
  loginRefused(reason: number): void {
    ManageBasis.GameSocket.disConnect();
    this.showMainScreen();
    const view = this.mainUI;
    const hasForm = GameConfig.isUseSdk === 0;
    if (!view || !hasForm || !FORM_REFUSALS.includes(reason)) return;
    view.setPage('c_type', FORM_PAGE);
    // The form itself shows the error. The `TextPrompt` message would cover the name field and soon disappear.
    TextPrompt.HideAll();
    view.getChild('text_next').text = TemplateReader.getLanguageById(reason as TextId);
  }

  /** Sends the login request. */
  doLogin(): void {
    // From now on, the agreement's check box keeps its state.
    this.first_login = false;
    // The next time that this scene opens, it may log in automatically again.
    LoginLogic.wasLoggedOutElsewhere = false;
    LoginLogic.sendLoginMsg();
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.ENTER_GAMESTART);
    const server = LoginLogic.selectServer;
    // Reports about errors then say in which version and on which server they happened.
    hostPage.errorReports?.setTag('build_version', ClientVersion.buildVersion);
    hostPage.errorReports?.setTag('server_name', `${server?.ip}:${server?.port}`);
  }

  onClickBG(): void {
    this.accountForm?.registerWindow.onClickCloseRegisterUI();
    this.onClickCloseNotice();
  }

  // User agreement

  /** Opens the user agreement. Closing it accepts the agreement; with `notices`, the notices open then. */
  showTipsUI(notices = false, tab = 0): void {
    this.readsAgreement = true;
    openPanel(PanelManageIdx.COMMON_USER_AGREEMENT, {
      tab,
      cHandler: Callback.of(this, this.tipsUIHideShowNotice, [notices]),
    });
  }

  /** Called when the player taps a link in the sentence about the agreement. `page` is the number of the text. */
  showTipsUIDes(page: string): void {
    this.showTipsUI(false, Number(page) || 0);
  }

  /** Called when the player has closed, and thereby accepted, the user agreement. */
  tipsUIHideShowNotice(notices: boolean): void {
    if (this.mainUI) this.mainUI.getChild('btn_check').selected = true;
    this.readsAgreement = false;
    if (notices) this.onClickNotice();
    this.runPostponedTap();
  }

  // Server list and selected server

  /** Requests a new server list from the host page. */
  getServerList(): void {
    askHostPage('requestSrvList');
    LoginLogic.updateCheckFlag = true;
  }

  /** Called when the host page has loaded its server list: shows the servers that this player may see. */
  ServerListUpData(): void {
    const allServers = hostPage.serverList as ServerEntry[] | undefined;
    if (!allServers) return;
    // The player sees only one server while `review` or `audit` is set.
    LoginLogic.serverList = visibleServers(allServers, {
      review: this.inReview,
      audit: hostPage.isAudit && hostPage.auditSid ? hostPage.auditSid : undefined,
      tester: LoginLogic.isWhitelist(),
    });
    // Show no servers before the account is known, because some servers are visible only to testers.
    if (!LoginLogic.PlayerLoginInfo) return;
    LoginScene.serverGroupArr = groupServers(
      LoginLogic.serverList,
      hostPage.servertag,
      TemplateReader.getLanguageById(SERVERS_TEXT),
    );
    this.showServerName();
    this.serverListUI?.update(LoginScene.serverGroupArr);
  }

  /**
   * Selects a server if the player has not selected one: the server that the account used last, otherwise a recommended
   * one. Shows the server's name.
   */
  showServerName(): void {
    const servers = LoginLogic.serverList;
    const account = LoginLogic.PlayerLoginInfo;
    if (!servers?.length || !account) return;
    LoginLogic.selectServer = this.knownServer(servers, account.passport);
    timer.clear(this, this.showServerName);
    const isServerLoading = !LoginLogic.selectServer && isLoadingRecentServers();
    if (isServerLoading) {
      timer.once(100, this, this.showServerName);
      return;
    }
    LoginLogic.selectServer ??= suggestServer(servers, hostPage.referArr ?? [], Math.random);
    if (!LoginLogic.selectServer) report('no server can be chosen');
    this.mainUI?.setPage('c_load', ServerButton.SHOWS_SERVER);
    this.selectServerRefresh();
    // The player may have tapped "Enter" before the server was known.
    timer.callLater(this, this.runPostponedTap);
  }

  /** Returns the server that the player has selected, else the one that `account` used last. Null for a new account. */
  private knownServer(servers: readonly ServerEntry[], account: string): ServerEntry | null {
    const byId = (id: unknown) => servers.find((server) => Number(server.id) === Number(id)) ?? null;
    const selected = LoginLogic.selectServer;
    // The server's entry in the new list, because its status may have changed.
    const current = this.inReview ? byId(REVIEW_SERVER) : selected && (byId(selected.id) ?? selected);
    const lastOnThisDevice = storage.getText(`${LoginLogic.GAME_STORAGE_SERVAR_ID}:${account}`) || -1;
    return current ?? byId(lastOnThisDevice) ?? byId(LoginLogic.getRecentLoginServer());
  }

  /** Shows name and status of the selected server and, if it is not open yet, when it opens. */
  selectServerRefresh(): void {
    const server = LoginLogic.selectServer;
    if (!this.mainUI || !server) return;
    this.mainUI.getChild('text_server_name').text = server.name;
    // The first status is 1, the first page 0.
    this.mainUI.setPage('c_server', server.status - 1);
    const opensAt = server.stime ?? 0;
    const isOpen = opensAt <= Math.ceil(TimeUtil.curTimeStamp);
    this.mainUI.getChild('text_openTime').text = isOpen
      ? ''
      : TemplateReader.getLanguageById2(OPENS_AT_TEXT, TimeUtil.getDateTimeStr(opensAt, TimeUtil.ymd_hm));
  }

  onClickServerList(): void {
    if (this.inReview) return;
    if (LoginLogic.PlayerLoginInfo) this.initServerListUI();
    else this.postponeTap(this.onClickServerList);
  }

  /** Opens the window with all servers. */
  initServerListUI(): void {
    if (!this.serverListUI) {
      const view = this.show('ServerList') as UiOf<'NewLogin/ServerList'> | null;
      if (!view) return;
      this.serverListUI = new ServerListWindow(
        view,
        LoginScene.IMG_BG,
        (server) => this.onClickServer(server),
        () => this.onClickCloseServer(),
      );
    }
    this.serverListUI.open(LoginScene.serverGroupArr);
    this.showMask();
    // Reports about long player names say whether the player has seen this window.
    GameConfig.opserview = 1;
  }

  /** Called when the player has tapped a server in the list. */
  onClickServer(server: ServerEntry): void {
    const hasChanged = LoginLogic.selectServer && LoginLogic.selectServer !== server;
    // Ends a login on the previous server that is still running.
    if (hasChanged) ManageBasis.GameSocket.disConnect();
    LoginLogic.selectServer = server;
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.SELECT_SERVER);
    this.selectServerRefresh();
    this.onClickCloseServer();
  }

  onClickCloseServer(): void {
    if (this.serverListUI) this.serverListUI.view.visible = false;
    if (this.mainUI) this.mainUI.getChild('img_grey').visible = false;
  }

  // Notices of the host page

  /**
   * Waits until the host page has loaded its notices and shows the button that opens them. The first time, the notices
   * open by themselves.
   */
  checkNoticeList(): void {
    const allNotices = hostPage.notice as Notice[] | null | undefined;
    if (!allNotices) {
      timer.once(200, this, this.checkNoticeList);
      return;
    }
    timer.clear(this, this.checkNoticeList);
    LoginScene.noticeList = currentNotices(allNotices, Math.ceil(TimeUtil.curTimeStamp));
    if (this.mainUI) this.mainUI.getChild('btn_call').visible = LoginScene.noticeList.length > 0;
    if (this.notice_show) return;
    this.onClickNotice();
    this.notice_show = true;
  }

  onClickNotice(): void {
    this.initServerNoticeUI();
  }

  /** Opens the window with the notices, if there are any. */
  initServerNoticeUI(): void {
    if (!LoginScene.noticeList.length) return;
    if (!this.noticeUI) {
      const view = this.show('Notice') as UiOf<'NewLogin/Notice'> | null;
      if (!view) return;
      this.noticeUI = new NoticeWindow(view, () => this.onClickBG());
    }
    this.noticeUI.open(LoginScene.noticeList);
    this.showMask();
  }

  onClickCloseNotice(): void {
    if (this.noticeUI) this.noticeUI.view.visible = false;
  }

  /** Whether an app store reviews this version. The client then shows only the server for reviews. */
  private get inReview(): boolean {
    return GameConfig.iosVerify || GameConfig.andVerify;
  }

  // Leaving the scene

  /** Removes the login screen and frees its pictures, because the game does not need them after the login. */
  override SceneDisable(): void {
    super.SceneDisable();
    this.pageButtons.stop();
    for (const view of [
      this.accountForm?.registerWindow.registerUI,
      this.serverListUI?.view,
      this.noticeUI?.view,
      this.mainUI,
    ])
      view?.dispose();
    this.accountForm = this.serverListUI = this.noticeUI = this.mainUI = null;
    timer.clearAll(this);
    loader.off('error', this, this.loadErr);
    loader.remove(PACKAGE);
    textures.release(ATLAS);
    stage.off('resize', this, this.resize);
    stage.off('keydown', this, this.handleKey);
    GameEventManager.offAllCaller(this);
  }

  override onDestroy(): void {
    super.onDestroy();
    if (LoginScene._inst === this) LoginScene._inst = null;
  }
}

/** Ends the connection to the game server, and closes what may still be open from the game. */
function endSession(): void {
  const { GameSocket, SdkProcess, PanelManage } = ManageBasis;
  GameSocket.disConnect();
  GameSocket.sendCheckObj.clear();
  GameSocket.setToken('');
  LoginLogic.disConnect();
  SdkProcess.Logout();
  PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
  MessageBox.clearAllMessageBox();
}
